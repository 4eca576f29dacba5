import type { AnkiCard } from "../../../core/db/AnkiCard";
import { type AnkiNote, type NoteParts, noteFromFlds } from "../../../core/db/AnkiNote";
import { appDatabaseProvider, collectionChangeCounter } from "../../../core/db/appDatabaseProvider";
import type { NoteId } from "../../../core/db/ids";
import type { AnkiNotetype } from "../../../core/db/notetypes/AnkiNotetype";
import { AnkiNotetypeRepository } from "../../../core/db/notetypes/AnkiNotetypeRepository";
import { atomFamily } from "../../../core/state/atomFamily";
import { loaded } from "../../../core/state/loaded";

export interface NoteDetail {
  readonly note: AnkiNote;
  /** `undefined` if the note type is missing. */
  readonly notetype?: AnkiNotetype;
  readonly cards: readonly AnkiCard[];
}

/** A note with its cards, or `undefined` if it was deleted. */
export const noteDetailProvider = atomFamily((id: NoteId) =>
  loaded(async (get): Promise<NoteDetail | undefined> => {
    get(collectionChangeCounter);
    const database = get(appDatabaseProvider);
    const [[row], cards] = await Promise.all([
      database.runSelect<NoteParts>("SELECT * FROM notes WHERE id = ?", [id]),
      database.runSelect<AnkiCard>("SELECT * FROM cards WHERE nid = ? ORDER BY ord, id", [id]),
    ]);
    if (!row) return undefined;
    const notetype = await AnkiNotetypeRepository.getNotetypeById(database, row.mid);
    return { note: noteFromFlds(row), notetype, cards };
  }),
);
