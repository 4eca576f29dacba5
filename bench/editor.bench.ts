/*
 * Measures saving one note and saving 500 drafted cards through the app's own functions. The floor
 * for both is insertNotes, which writes finished rows for notes and cards without any checks. Both
 * sides put cards with the same texts into the fixture's large deck, and one undo, which goes by
 * id, removes them after each run.
 */
import type { SqliteConnection } from "../src/core/db/engine/SqliteConnection";
import { insertSql } from "../src/core/db/engine/Table";
import { saveNote } from "../src/core/db/notes/noteJobs";
import { StockKind } from "../src/core/db/notetypes/AnkiNotetype";
import { stockNotetypeForKind } from "../src/core/db/setup/buildStockNotetypes";
import { cardsTable, notesTable } from "../src/core/db/tables";
import { listFromCards } from "../src/features/ai/cards/AiCardDraft";
import { storeDrafts } from "../src/features/ai/cards/storeDrafts";
import type { Bench } from "./bench";
import { fixture } from "./fixture";

const notetype = stockNotetypeForKind(StockKind.basic);
const fields = ["das Wort", "the word"];
/**
 * Higher than the ids of the fixture's notes, which end at 1,600,000,099,999. The app's side gets
 * it as the current time, and undo deletes all ids from here on, so the two must stay the same
 * number.
 */
const firstNewNote = 1_700_000_000_000;
const insertNote = insertSql(notesTable, Object.keys(notesTable.columns));
const insertCard = insertSql(cardsTable, Object.keys(cardsTable.columns));

/**
 * Built once, when the module loads, so the time to make drafts from cards is not measured.
 */
const drafts = listFromCards(
  Array.from({ length: 500 }, (_, index) => ({ front: `das Wort ${index}`, back: "the word" })),
  { notetypes: [], now: firstNewNote },
);

function insertNotes(connection: SqliteConnection, fronts: readonly string[], back: string) {
  // One transaction around both tables, so the floor pays for a single commit, however many notes
  // there are.
  connection.transaction(() => {
    // The values must follow the order of notesTable.columns, from which insertNote is built. A
    // new column there needs a value here.
    connection.runMany(
      insertNote,
      fronts.map((front, index) => [
        firstNewNote + index,
        `new${index}`,
        notetype.id,
        0,
        -1,
        "",
        `${front}\x1f${back}`,
        front,
        0,
        0,
        "",
      ]),
    );
    // Also in the order of the table's columns. Card and note share an id, 1,700,000,000,003 for
    // the fourth, so undo can use one limit for both.
    connection.runMany(
      insertCard,
      fronts.map((_, index) => [
        firstNewNote + index,
        firstNewNote + index,
        fixture.largeDeck,
        0,
        0,
        -1,
        0,
        0,
        1,
        0,
        2500,
        0,
        0,
        0,
        0,
        0,
        0,
        "",
      ]),
    );
  });
}

const undo = `DELETE FROM notes WHERE id >= ${firstNewNote}; DELETE FROM cards WHERE id >= ${firstNewNote}`;

export const editorBenches: readonly Bench[] = [
  {
    name: "editor: saving one note",
    app: async (database) => {
      const outcome = await saveNote(database, {
        notetype,
        fields,
        tags: [],
        deckId: fixture.largeDeck,
        movesCards: false,
        media: [],
        now: firstNewNote,
      });
      // A failed save must end the bench, or its short time would count as a good result.
      if (!outcome.ok) throw new Error(outcome.error.en);
    },
    floor: (connection) => insertNotes(connection, [fields[0]!], fields[1]!),
    undo,
    rounds: 41,
  },
  {
    name: "editor: saving 500 cards that AI has drafted",
    app: async (database) => {
      const deck = { id: fixture.largeDeck, name: "Course" };
      const outcome = await storeDrafts(database, {
        drafts,
        notetypes: [notetype],
        deck,
        now: firstNewNote,
      });
      if (!outcome.ok) throw new Error(outcome.error.en);
    },
    // The fronts are read back from the drafts, so both sides store the same words.
    floor: (connection) =>
      insertNotes(
        connection,
        drafts.map((draft) => draft.fields[0]!.text),
        "the word",
      ),
    undo,
    rounds: 21,
  },
];
