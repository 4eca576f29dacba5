/*
 * Counts the matching cards per deck in SQL, then adds the numbers of subdecks to those of their
 * parents.
 */
import { appDatabaseProvider, collectionChangeCounter } from "../../../core/db/appDatabaseProvider";
import { atomFamily } from "../../../core/state/atomFamily";
import { loaded } from "../../../core/state/loaded";
import { type CardQuery, cardCondition } from "../../browser/findCards";
import { sumWithSubdecks } from "../deckStats";

/** The number of matching cards in each deck with its subdecks, by full name. */
export const deckCardCountProvider = atomFamily((query: CardQuery) =>
  loaded(async (get) => {
    // The value is unused. Reading it makes the counts load again when the collection changes.
    get(collectionChangeCounter);
    const database = get(appDatabaseProvider);
    const { sql, params } = await cardCondition(database, query);
    // Notes are joined only for a search. Decks without matching cards of their own give no row.
    const rows = await database.runSelect<{ name: string; count: number }>(
      `SELECT decks.name, count(*) AS count FROM cards
         JOIN decks ON decks.id = cards.did
         ${query.searchText === "" ? "" : "JOIN notes ON notes.id = cards.nid"}
       WHERE ${sql} GROUP BY decks.id`,
      params,
    );
    return sumWithSubdecks(rows);
  }),
);
