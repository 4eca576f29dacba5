import { useState } from "react";
import type { DeckId } from "../../../core/db/ids";
import { dailyCardSession } from "../session/dailyCardSession";
import { StudyPage } from "./StudyPage";

/** The day's cards of one deck with those below it, or of all decks. */
export function DailyCardPage({ deckId }: { deckId?: DeckId }) {
  const [session] = useState(() => dailyCardSession(deckId));
  return <StudyPage session={session} deckId={deckId} />;
}
