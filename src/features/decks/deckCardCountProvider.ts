import { appDatabaseProvider, collectionChangeCounter } from "../../core/db/appDatabaseProvider";
import { keyed } from "../../core/state/keyed";
import { loaded } from "../../core/state/loaded";
import { withDecksAbove } from "./deckStats";

export interface CardFilter {
  /** As the `type` of a card; every type without it. */
  readonly cardType?: number;
  readonly searchText: string;
}

/** How many cards a filter finds in each deck with the decks below it, by full name: one query for all of them. */
export const deckCardCountProvider = keyed(({ cardType, searchText }: CardFilter) =>
  loaded(async (get) => {
    get(collectionChangeCounter);
    const conditions = [
      ...(cardType === undefined ? [] : ["cards.type = ?"]),
      // Folds A to Z on both sides and leaves other letters as they are.
      ...(searchText === "" ? [] : ["LOWER(notes.flds) LIKE LOWER(?)"]),
    ];
    const params = [
      ...(cardType === undefined ? [] : [cardType]),
      ...(searchText === "" ? [] : [`%${searchText}%`]),
    ];
    const rows = await get(appDatabaseProvider).runSelect<{ name: string; count: number }>(
      `SELECT decks.name, count(*) AS count FROM cards
         JOIN decks ON decks.id = cards.did ${searchText === "" ? "" : "JOIN notes ON notes.id = cards.nid"}
       ${conditions.length > 0 ? `WHERE ${conditions.join(" AND ")}` : ""} GROUP BY decks.id`,
      params,
    );
    return withDecksAbove(rows);
  }),
);
