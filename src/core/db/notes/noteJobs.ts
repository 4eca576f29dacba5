import type { AppDatabase, JobKey } from "../engine/AppDatabase";
import { type Outcome, outcomeOf } from "../engine/changeCollection";
import { databaseJob } from "../engine/DatabaseServer";
import type { DeckId, NoteId } from "../ids";
import { type StoredMedia, storeMediaStatement } from "../storedMedia";
import { type NoteContent, saveEditedNote, saveNewNote } from "./noteWrites";

interface WrittenNote extends NoteContent {
  /** A new note has none. */
  readonly id?: NoteId;
  readonly deckId: DeckId;
  /** See `saveEditedNote`. */
  readonly movesCards: boolean;
  /** Files that belong to the collection from now on. */
  readonly media: readonly StoredMedia[];
  readonly now: number;
}

const storeNote: JobKey<WrittenNote, void> = { name: "storeNote" };

/** Stores what a learner wrote, the note with its cards and files, or nothing of it. */
export async function saveNote(database: AppDatabase, note: WrittenNote): Promise<Outcome> {
  const outcome = await outcomeOf(database.runJob(storeNote, note));
  if (outcome.ok) database.announceChange();
  return outcome;
}

/**
 * Beside the database: one message there and back instead of four. Quiet, since the log is shortened after a job that is
 * not, and one note is too little for that.
 */
export const noteJobs = databaseJob(storeNote, ({ id, media, ...note }, { write }) =>
  write(
    async (connection) => {
      if (id === undefined) await saveNewNote(connection, note);
      else await saveEditedNote(connection, { ...note, id });
      for (const file of media) {
        const { sql, params } = storeMediaStatement(file, note.now);
        connection.run(sql, params);
      }
    },
    { quiet: true },
  ),
);
