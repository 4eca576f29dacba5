import { appDatabaseProvider, collectionChangeCounter } from "../../core/db/appDatabaseProvider";
import { keyed } from "../../core/state/keyed";
import { loaded } from "../../core/state/loaded";
import { type CardFilter, cardFilterCondition } from "../browser/findCards";
import { withDecksAbove } from "./deckStats";

/** How many cards a filter finds in each deck with the decks below it, by full name: one query for all of them. */
export const deckCardCountProvider = keyed((filter: CardFilter) =>
  loaded(async (get) => {
    get(collectionChangeCounter);
    const { sql, params } = cardFilterCondition(filter);
    const rows = await get(appDatabaseProvider).runSelect<{ name: string; count: number }>(
      `SELECT decks.name, count(*) AS count FROM cards
         JOIN decks ON decks.id = cards.did
         ${filter.searchText === "" ? "" : "JOIN notes ON notes.id = cards.nid"}
       WHERE ${sql} GROUP BY decks.id`,
      params,
    );
    return withDecksAbove(rows);
  }),
);
