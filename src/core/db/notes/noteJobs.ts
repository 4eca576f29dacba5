import type { AppDatabase, JobKey } from "../engine/AppDatabase";
import { type Outcome, outcomeOf } from "../engine/changeCollection";
import { databaseJob } from "../engine/DatabaseServer";
import type { DeckId, NoteId } from "../ids";
import { type StoredMedia, storeMediaStatement } from "../storedMedia";
import { type NewNotes, type NoteContent, saveEditedNote, saveNewNote, saveNewNotes } from "./noteWrites";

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
const storeNotes: JobKey<NewNotes, void> = { name: "storeNotes" };

/** Stores what a learner wrote, the note with its cards and files, or nothing of it. */
export const saveNote = (database: AppDatabase, note: WrittenNote) => save(database, storeNote, note);

/** Stores new notes with their cards, or none of them. */
export const saveNotes = (database: AppDatabase, notes: NewNotes) => save(database, storeNotes, notes);

async function save<Input>(database: AppDatabase, job: JobKey<Input, void>, input: Input): Promise<Outcome> {
  const outcome = await outcomeOf(database.runJob(job, input));
  if (outcome.ok) database.announceChange();
  return outcome;
}

/**
 * Beside the database: one message there and back instead of four. Quiet, since the log is shortened after a job that is
 * not, and a few notes are too little for that.
 */
export const noteJobs = {
  ...databaseJob(storeNote, ({ id, media, ...note }, { write }) =>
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
  ),
  ...databaseJob(storeNotes, (notes, { write }) =>
    write(
      async (connection) => {
        await saveNewNotes(connection, notes);
      },
      { quiet: true },
    ),
  ),
};
