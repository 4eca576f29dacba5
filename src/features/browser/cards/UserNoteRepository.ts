import { appDatabaseProvider, collectionChangeCounter } from "../../../core/db/appDatabaseProvider";
import type { DatabaseTransaction } from "../../../core/db/engine/AppDatabase";
import type { NoteId } from "../../../core/db/ids";
import { atomFamily } from "../../../core/state/atomFamily";
import { loaded } from "../../../core/state/loaded";

/** The learner's own text about a note. All cards of the note share it. */
export const UserNoteRepository = {
  /** An empty text deletes the stored one. */
  async saveNote(
    transaction: DatabaseTransaction,
    { nid, text, now }: { nid: NoteId; text: string; now: number },
  ): Promise<void> {
    if (!text.trim()) {
      await transaction.runStatement("DELETE FROM user_notes WHERE nid = ?", [nid]);
      return;
    }
    const changed = await transaction.runStatement(
      "UPDATE user_notes SET content = ?, updated_at = ? WHERE nid = ?",
      [text, now, nid],
    );
    if (changed === 0) {
      await transaction.runStatement(
        "INSERT INTO user_notes (nid, content, created_at, updated_at) VALUES (?1, ?2, ?3, ?3)",
        [nid, text, now],
      );
    }
  },
};

/** The learner's own text about a note, or an empty string. */
export const userNoteProvider = atomFamily((nid: NoteId) =>
  loaded(async (get) => {
    get(collectionChangeCounter);
    const [row] = await get(appDatabaseProvider).runSelect<{ content: string }>(
      "SELECT content FROM user_notes WHERE nid = ? LIMIT 1",
      [nid],
    );
    return row?.content.trim() ?? "";
  }),
);
