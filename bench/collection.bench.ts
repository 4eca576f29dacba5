/*
 * Measures reading one large deck and adding 10,000 notes with their cards. For reading, both
 * sides run the same SQL, so the difference is what the app adds to hand over the rows. For
 * writing, the app sends all values from the page, while the floor copies them from temporary
 * tables within SQLite. The rows are built once, when the module loads, and undo deletes them
 * after a run.
 */
import type { AnkiCard } from "../src/core/db/AnkiCard";
import type { SqliteConnection, SqlValue } from "../src/core/db/engine/SqliteConnection";
import { insertSql } from "../src/core/db/engine/Table";
import { cardsTable, notesTable } from "../src/core/db/tables";
import { type Bench, readAll } from "./bench";
import { fixture } from "./fixture";

const cardsOfDeck = "SELECT * FROM cards WHERE did = ?";
const textsOfDeck =
  "SELECT id, flds, sfld, tags FROM notes WHERE id IN (SELECT nid FROM cards WHERE did = ?)";

/**
 * Higher than the ids of the fixture, which start at 1,600,000,000,000, so undo can delete
 * everything from here on without touching the fixture's notes and cards.
 */
const firstNewNote = 1_800_000_000_000;
const insertNote = insertSql(notesTable, Object.keys(notesTable.columns));
const insertCard = insertSql(cardsTable, Object.keys(cardsTable.columns));

/**
 * The values must stand in the order of notesTable.columns, from which insertNote is built. \x1f
 * separates the two fields of a note.
 */
const newNotes = Array.from({ length: 10_000 }, (_, index): SqlValue[] => {
  const front = `Ein neues Wort mit der Nummer ${index}`;
  const flds = `${front}\x1f第${index}个新单词的意思`;
  return [
    firstNewNote + index,
    `new${index}`,
    1_600_000_000_000,
    1_770_000_000,
    -1,
    "",
    flds,
    front,
    0,
    0,
    "",
  ];
});
/**
 * Each card takes the id of its note as its own, so that one condition on the id is enough to undo
 * both tables.
 */
const newCards = newNotes.map(([id = null]): SqlValue[] => {
  const schedule = [0, 0, 0, 0, 2500, 0, 0, 0, 0, 0, 0];
  return [id, id, fixture.largeDeck, 0, 1_770_000_000, -1, ...schedule, ""];
});

/**
 * Copies the columns of the table with LIMIT 0, which takes no rows, and then fills the copy. A
 * later round finds a row and returns at once, so the rows are not doubled. The array of question
 * marks becomes "?,?,?" in the SQL.
 */
function fillMemoryTable(connection: SqliteConnection, table: string, rows: readonly SqlValue[][]) {
  const name = `temp.new_${table}`;
  connection.run(`CREATE TEMP TABLE IF NOT EXISTS new_${table} AS SELECT * FROM ${table} LIMIT 0`);
  if (connection.rows(`SELECT 1 FROM ${name} LIMIT 1`).length > 0) return;
  connection.runMany(`INSERT INTO ${name} VALUES (${rows[0]?.map(() => "?")})`, rows);
}

export const collectionBenches: readonly Bench[] = [
  {
    name: "collection: the 10,000 cards of one deck",
    app: (database) => database.runSelect<AnkiCard>(cardsOfDeck, [fixture.largeDeck]),
    floor: (connection) => readAll(connection, cardsOfDeck, [fixture.largeDeck]),
  },
  {
    name: "collection: the texts of one deck's notes",
    app: (database) => database.runSelect(textsOfDeck, [fixture.largeDeck]),
    floor: (connection) => readAll(connection, textsOfDeck, [fixture.largeDeck]),
  },
  {
    name: "collection: 10,000 new notes in one go",
    app: (database) =>
      database.runInDatabaseTransaction(async (transaction) => {
        await transaction.runStatements(insertNote, newNotes);
        await transaction.runStatements(insertCard, newCards);
      }),
    // The engine copies the rows from a table in memory. Only the first round fills it.
    floor: (connection) => {
      fillMemoryTable(connection, "notes", newNotes);
      fillMemoryTable(connection, "cards", newCards);
      // One transaction for both tables, as on the app's side, so that each side pays for one
      // commit.
      connection.transaction(() => {
        connection.run("INSERT INTO notes SELECT * FROM temp.new_notes");
        connection.run("INSERT INTO cards SELECT * FROM temp.new_cards");
      });
    },
    undo: `DELETE FROM notes WHERE id >= ${firstNewNote}; DELETE FROM cards WHERE id >= ${firstNewNote}`,
  },
];
