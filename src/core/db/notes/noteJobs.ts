import type { AppDatabase, JobKey } from "../engine/AppDatabase";
import { type Outcome, outcomeOf } from "../engine/changeCollection";
import { databaseJob } from "../engine/DatabaseServer";
import type { DeckId, NoteId } from "../ids";
import { type StoredMedia, storeMediaStatement } from "../storedMedia";
import { type NewNotes, type NoteContent, saveEditedNote, saveNewNote, saveNewNotes } from "./noteWrites";

interface WrittenNote extends NoteContent {
  /** Missing for a new note. */
  readonly id?: NoteId;
  readonly deckId: DeckId;
  /** See `saveEditedNote`. */
  readonly movesCards: boolean;
  /** New files, which now belong to the collection. */
  readonly media: readonly StoredMedia[];
  readonly now: number;
}

const storeNote: JobKey<WrittenNote, void> = { name: "storeNote" };
const storeNotes: JobKey<NewNotes, void> = { name: "storeNotes" };

/** Saves a note with its cards and files in one transaction. */
export const saveNote = (database: AppDatabase, note: WrittenNote) => save(database, storeNote, note);

/** Saves new notes with their cards in one transaction. */
export const saveNotes = (database: AppDatabase, notes: NewNotes) => save(database, storeNotes, notes);

async function save<Input>(database: AppDatabase, job: JobKey<Input, void>, input: Input): Promise<Outcome> {
  const outcome = await outcomeOf(database.runJob(job, input));
  if (outcome.ok) database.announceChange();
  return outcome;
}

/**
 * As jobs, these writes take one message to the worker instead of four. They are quiet, since the write-ahead
 * log is truncated after all other jobs, which is not worth it for a few notes.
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
