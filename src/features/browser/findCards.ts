import { deckIdsWithDescendants } from "../../core/db/DeckRepository";
import type { CollectionReader } from "../../core/db/engine/AppDatabase";
import type { CardId, DeckId } from "../../core/db/ids";
import { allOf, type Condition, holdsText } from "./conditions";

export interface CardFilter {
  /** As the `type` of a card; every type without it. */
  readonly cardType?: number;
  readonly searchText: string;
}

export interface CardQuery extends CardFilter {
  /** All decks without it. */
  readonly deckId?: DeckId;
  /** The cards that lie in the deck itself, without those of the decks below it. */
  readonly ownCardsOnly?: boolean;
}

/** On rows of `cards`, joined with `notes` where something is searched for. */
export async function cardCondition(reader: CollectionReader, query: CardQuery) {
  const { cardType, searchText, deckId, ownCardsOnly } = query;
  const conditions: Condition[] = [];
  if (deckId !== undefined) {
    const decks = await deckIdsWithDescendants(reader, deckId, !ownCardsOnly);
    conditions.push(["cards.did IN (SELECT value FROM json_each(?))", JSON.stringify(decks)]);
  }
  if (cardType !== undefined) conditions.push(["cards.type = ?", cardType]);
  if (searchText !== "") conditions.push(holdsText(searchText));
  return allOf(conditions);
}

/** The newest first, beginning after the card `after`; or, backwards from the card `before`, the oldest first. */
export async function findCards(
  reader: CollectionReader,
  query: CardQuery,
  { limit, after, before }: { limit: number; after?: CardId; before?: CardId },
): Promise<CardId[]> {
  const { sql, params } = await cardCondition(reader, query);
  const from = before ?? after;
  const [sign, order] = before === undefined ? ["<", "DESC"] : [">", "ASC"];
  // By an index, SQLite would gather and sort a whole deck to find its first thirty cards.
  const rows = await reader.runSelect<{ id: CardId }>(
    `SELECT cards.id FROM cards NOT INDEXED CROSS JOIN notes ON notes.id = cards.nid
     WHERE ${from === undefined ? "" : `cards.id ${sign} ? AND `}${sql} ORDER BY cards.id ${order} LIMIT ?`,
    [...(from === undefined ? [] : [from]), ...params, limit],
  );
  return rows.map((row) => row.id);
}

/** Those of these cards that the query finds. */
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
