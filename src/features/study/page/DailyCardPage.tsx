import { useState } from "react";
import type { DeckId } from "../../../core/db/ids";
import { dailyCardSession } from "../session/dailyCardSession";
import { StudyPage } from "./StudyPage";

/** Studies today's cards of a deck and its subdecks, or of all decks. */
export function DailyCardPage({ deckId }: { deckId?: DeckId }) {
  const [session] = useState(() => dailyCardSession(deckId));
  return <StudyPage session={session} deckId={deckId} />;
}
