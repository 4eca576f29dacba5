import type { CardId, DeckId, NoteId, NotetypeId } from "../../core/db/ids";
import { pageKey } from "../../core/ui/Navigator";
import type { CardQuery } from "../browser/findCards";

export const deckCardListPage = pageKey<{ deckId: DeckId }>("deckCardList");

/** Edits a deck, or creates one: under a parent, given by its full name, or at the top. Gives back the saved deck. */
export const deckOptionsPage = pageKey<{ deckId?: DeckId; parentDeckName?: string }, DeckId>("deckOptions");

/** One card, and the list in which it was found, to leaf through. */
export const cardDetailPage = pageKey<{ cardId: CardId; query: CardQuery }>("cardDetail");
export const noteDetailScreen = pageKey<{ noteId: NoteId }>("noteDetail");

/** All notes, or those of one type. */
export const notetypeNotesPage = pageKey<{ notetypeId?: NotetypeId }>("notetypeNotes");
