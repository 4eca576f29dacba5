import type { DeckId } from "../../core/db/ids";
import { pageKey } from "../../core/ui/navigator/Navigator";

export const deckCardListPage = pageKey<{ deckId: DeckId }>("deckCardList");

/** Edits a deck, or creates one under the parent with this full name. Returns the id of the saved deck. */
export const deckOptionsPage = pageKey<{ deckId?: DeckId; parentDeckName?: string }, DeckId>("deckOptions");
