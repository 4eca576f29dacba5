/*
 * Compares the time until the card browser shows its first page with a bare SQL query for similar
 * rows. The app's side subscribes to the real list in a new container and waits for its first
 * data; the floor reads the rows in the worker with readAll. cardSearch builds such a pair from
 * one query, so both sides look for the same text in the same deck.
 */
import { provideDatabase } from "../src/core/db/appDatabaseProvider";
import type { AppDatabase } from "../src/core/db/engine/AppDatabase";
import { atom } from "../src/core/state/atom";
import { createContainer } from "../src/core/state/createContainer";
import type { LoadedAtom } from "../src/core/state/loaded";
import { cardList } from "../src/features/browser/cards/cardList";
import type { CardQuery } from "../src/features/browser/findCards";
import { type NotetypeNotesQuery, noteList } from "../src/features/browser/notes/NotetypeNotesNotifier";
import { type Bench, readAll } from "./bench";
import { fixture } from "./fixture";

/** Resolves when the first page of a list is loaded. */
const firstPageOf = (database: AppDatabase, list: LoadedAtom<unknown>) =>
  new Promise<void>((resolve) => {
    const app = createContainer([provideDatabase(database)]);
    const stop = app.sub(list, () => {
      // The list can change before it has data, and those changes are passed over.
      if (!app.get(list).data) return;
      stop();
      resolve();
    });
  });

/**
 * CROSS JOIN makes SQLite read cards first, and NOT INDEXED leaves it the order of the ids, so it
 * can stop after 30 matches. Decks come in tens with consecutive ids: 1000 to 1009 are a course
 * and its nine units.
 */
function cardSearch(name: string, query: CardQuery): Bench {
  const { deckId, searchText } = query;
  return {
    name: `browser: ${name}`,
    app: (database) => firstPageOf(database, cardList(atom(query)).list),
    floor: (connection) =>
      readAll(
        connection,
        `SELECT cards.*, notes.* FROM cards NOT INDEXED CROSS JOIN notes ON notes.id = nid
         WHERE ${deckId ? `did BETWEEN ${deckId} AND ${deckId + 9} AND` : ""} flds LIKE ?
         ORDER BY cards.id DESC LIMIT 30`,
        [`%${searchText}%`],
      ),
  };
}

/**
 * "Nummer 4321" finds note 4321 and notes 43210 to 43219, eleven in all. That is less than a page,
 * so the search can't stop early.
 */
export const browserBenches: readonly Bench[] = [
  cardSearch("the first page of all cards", { searchText: "" }),
  cardSearch("a search that finds many cards", { searchText: "Nummer 4" }),
  cardSearch("a search that reads all cards to find eleven", { searchText: "Nummer 4321" }),
  cardSearch("a search in a deck with its subdecks", {
    searchText: "Nummer 4321",
    deckId: fixture.largeDeck,
  }),
  {
    name: "browser: a search that reads all notes to find eleven",
    app: (database) =>
      firstPageOf(
        database,
        noteList(atom<NotetypeNotesQuery>({ searchText: "Nummer 4321", notetypeIds: [] })).list,
      ),
    floor: (connection) =>
      readAll(
        connection,
        "SELECT id, mid, mod, flds, tags FROM notes WHERE flds LIKE ? ORDER BY mod DESC LIMIT 50",
        ["%Nummer 4321%"],
      ),
  },
];
