import type { CardId, NoteId, NotetypeId } from "../../core/db/ids";
import { pageKey } from "../../core/ui/navigator/Navigator";
import type { CardQuery } from "./findCards";

/** One card. `query` is the list that "next" and "previous" move through. */
export const cardDetailPage = pageKey<{ cardId: CardId; query: CardQuery }>("cardDetail");
export const noteDetailScreen = pageKey<{ noteId: NoteId }>("noteDetail");

/** All notes, or those of one type. */
export const notetypeNotesPage = pageKey<{ notetypeId?: NotetypeId }>("notetypeNotes");
