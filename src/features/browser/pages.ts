import type { CardId, NoteId, NotetypeId } from "../../core/db/ids";
import { pageKey } from "../../core/ui/navigator/Navigator";
import type { CardQuery } from "./findCards";

/** One card, and the list in which it was found, to leaf through. */
export const cardDetailPage = pageKey<{ cardId: CardId; query: CardQuery }>("cardDetail");
export const noteDetailScreen = pageKey<{ noteId: NoteId }>("noteDetail");

/** All notes, or those of one type. */
export const notetypeNotesPage = pageKey<{ notetypeId?: NotetypeId }>("notetypeNotes");
