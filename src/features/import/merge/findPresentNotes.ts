import type { SqliteConnection } from "../../../core/db/engine/SqliteConnection";
import type { SqlRow } from "../../../core/db/engine/Table";
import type { NoteId, NotetypeId } from "../../../core/db/ids";
import type { notesTable } from "../../../core/db/tables";

export interface PresentNote
  extends Pick<SqlRow<typeof notesTable>, "guid" | "mod" | "usn" | "tags" | "flds" | "data"> {
  readonly id: NoteId;
  readonly mid: NotetypeId;
  /** Whether the note has cards. If not, the learner cannot see it, and the imported one is no duplicate. */
  readonly hasCards: 0 | 1;
}

/** Returns the collection's notes with these guids. One query for many is twice as fast as one for each. */
export function findPresentNotes(collection: SqliteConnection, guids: readonly string[]): PresentNote[] {
  return collection.rows(
    `SELECT guid, id, mod, usn, mid, tags, flds, data, EXISTS (SELECT 1 FROM cards WHERE nid = notes.id) AS hasCards
     FROM notes WHERE guid IN (SELECT value FROM json_each(?))`,
    [JSON.stringify(guids)],
  );
}
