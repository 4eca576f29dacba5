import { insertSql } from "../src/core/db/engine/Table";
import { saveNote } from "../src/core/db/notes/noteJobs";
import { StockKind } from "../src/core/db/notetypes/AnkiNotetype";
import { stockNotetypeForKind } from "../src/core/db/setup/buildStockNotetypes";
import { cardsTable, notesTable } from "../src/core/db/tables";
import type { Bench } from "./bench";
import { ground } from "./ground";

const notetype = stockNotetypeForKind(StockKind.basic);
const fields = ["das Wort", "the word"];
const firstNewNote = 1_700_000_000_000;
const insertNote = insertSql(notesTable, Object.keys(notesTable.columns));
const insertCard = insertSql(cardsTable, Object.keys(cardsTable.columns));

export const editorBenches: readonly Bench[] = [
  {
    name: "editor: saving one note",
    app: async (database) => {
      const outcome = await saveNote(database, {
        notetype,
        fields,
        tags: [],
        deckId: ground.largeDeck,
        movesCards: false,
        media: [],
        now: firstNewNote,
      });
      if (!outcome.ok) throw new Error(outcome.error.en);
    },
    floor: (connection) =>
      connection.transaction(() => {
        const id = firstNewNote;
        connection.run(insertNote, [
          id,
          "new",
          notetype.id,
          0,
          -1,
          "",
          fields.join("\x1f"),
          fields[0]!,
          0,
          0,
          "",
        ]);
        connection.run(insertCard, [
          id,
          id,
          ground.largeDeck,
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
        ]);
      }),
    undo: `DELETE FROM notes WHERE id >= ${firstNewNote}; DELETE FROM cards WHERE id >= ${firstNewNote}`,
    rounds: 41,
  },
];
