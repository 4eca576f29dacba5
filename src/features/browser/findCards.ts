import { deckIdsWithDescendants } from "../../core/db/DeckRepository";
import type { CollectionReader } from "../../core/db/engine/AppDatabase";
import type { CardId, DeckId } from "../../core/db/ids";
import { type Condition, joinConditions, textCondition } from "./conditions";

export interface CardFilter {
  /** The `type` of the cards. `undefined` matches all types. */
  readonly cardType?: number;
  readonly searchText: string;
}

export interface CardQuery extends CardFilter {
  /** `undefined` matches all decks. */
  readonly deckId?: DeckId;
  /** Excludes the cards of subdecks. */
  readonly ownCardsOnly?: boolean;
}

/** The condition for rows of `cards`. If the query has a search text, join them with `notes`. */
export async function cardCondition(reader: CollectionReader, query: CardQuery) {
  const { cardType, searchText, deckId, ownCardsOnly } = query;
  const conditions: Condition[] = [];
  if (deckId !== undefined) {
    const decks = await deckIdsWithDescendants(reader, deckId, !ownCardsOnly);
    conditions.push(["cards.did IN (SELECT value FROM json_each(?))", JSON.stringify(decks)]);
  }
  if (cardType !== undefined) conditions.push(["cards.type = ?", cardType]);
  if (searchText !== "") conditions.push(textCondition(searchText));
  return joinConditions(conditions);
}

/**
 * Returns the newest cards first, starting after the card `after`. With `before`, the order is reversed, and
 * starts before that card.
 */
export async function findCards(
  reader: CollectionReader,
  query: CardQuery,
  { limit, after, before }: { limit: number; after?: CardId; before?: CardId },
): Promise<CardId[]> {
  const { sql, params } = await cardCondition(reader, query);
  const from = before ?? after;
  const [sign, order] = before === undefined ? ["<", "DESC"] : [">", "ASC"];
  // With an index, SQLite would read and sort a whole deck to find its first thirty cards.
  const rows = await reader.runSelect<{ id: CardId }>(
    `SELECT cards.id FROM cards NOT INDEXED CROSS JOIN notes ON notes.id = cards.nid
     WHERE ${from === undefined ? "" : `cards.id ${sign} ? AND `}${sql} ORDER BY cards.id ${order} LIMIT ?`,
    [...(from === undefined ? [] : [from]), ...params, limit],
  );
  return rows.map((row) => row.id);
}

/** Returns those of `ids` that match the query. */
export async function findCardsAmong(
  reader: CollectionReader,
  query: CardQuery,
  ids: readonly CardId[],
): Promise<CardId[]> {
  const { sql, params } = await cardCondition(reader, query);
  const rows = await reader.runSelect<{ id: CardId }>(
    `SELECT cards.id FROM cards JOIN notes ON notes.id = cards.nid
     WHERE cards.id IN (SELECT value FROM json_each(?)) AND ${sql}`,
    [JSON.stringify(ids), ...params],
  );
  return rows.map((row) => row.id);
}

export async function countCards(reader: CollectionReader, query: CardQuery): Promise<number> {
  const { sql, params } = await cardCondition(reader, query);
  const [row] = await reader.runSelect<{ count: number }>(
    `SELECT count(*) AS count FROM cards ${query.searchText === "" ? "" : "JOIN notes ON notes.id = cards.nid"}
     WHERE ${sql}`,
    params,
  );
  return row?.count ?? 0;
}
