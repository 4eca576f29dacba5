import type { SqliteConnection } from "../../../core/db/engine/SqliteConnection";
import type { SqlRow } from "../../../core/db/engine/Table";
import type { NoteId, NotetypeId } from "../../../core/db/ids";
import type { notesTable } from "../../../core/db/tables";

export interface PresentNote extends Pick<SqlRow<typeof notesTable>, "guid" | "mod" | "tags"> {
  readonly id: NoteId;
  readonly mid: NotetypeId;
  /**
   * Only then is a note of a package a duplicate. Whoever deletes the cards of a note sees nothing of it any more, and gets
   * it back as a new one.
   */
  readonly hasCards: 0 | 1;
}

/** The collection's notes with these guids. Asking once for many takes half the time of asking for each. */
export function findPresentNotes(collection: SqliteConnection, guids: readonly string[]): PresentNote[] {
  return collection.rows(
    `SELECT guid, id, mod, mid, tags, EXISTS (SELECT 1 FROM cards WHERE nid = notes.id) AS hasCards
     FROM notes WHERE guid IN (SELECT value FROM json_each(?))`,
    [JSON.stringify(guids)],
  );
}
