import type { DeckId } from "../../core/db/ids";
import { pageKey } from "../../core/ui/Navigator";

/** Studies a deck with the decks below it, or all decks. */
export const dailyCardPage = pageKey<{ deckId?: DeckId }>("dailyCard");
