import { type AnkiCard, ankiCard } from "../../../core/db/AnkiCard";
import { fieldSeparator } from "../../../core/db/AnkiNote";
import { StockKind } from "../../../core/db/AnkiNotetype";
import type { AppDatabase } from "../../../core/db/engine/AppDatabase";
import { insertSql } from "../../../core/db/engine/Table";
import { type CardId, defaultDeckId, type NoteId, type NotetypeId } from "../../../core/db/ids";
import { stockNotetypeForKind } from "../../../core/db/setup/buildStockNotetypes";
import { cardsTable, notesTable, revlogTable } from "../../../core/db/tables";

export interface TestCard extends Partial<AnkiCard> {
  /** Field texts of its note. */
  fields?: readonly string[];
  mid?: NotetypeId;
  /** Moments of earlier reviews, with the type of each; 1 (review) when it says nothing else. */
  reviews?: readonly (string | { at: string; type: number })[];
}

const columns = (table: typeof cardsTable | typeof notesTable) => Object.keys(table.columns);

/** For tests: puts cards into the collection, each with a note of its own. Their ids are 1, 2, 3 … unless given. */
export async function addTestCards(database: AppDatabase, cards: readonly TestCard[]): Promise<CardId[]> {
  const [{ last }] = (await database.runSelect<{ last: number }>(
    "SELECT coalesce(max(id), 0) AS last FROM cards",
  )) as [{ last: number }];
  const basic = stockNotetypeForKind(StockKind.basic).id;
  const made = cards.map(({ fields, mid, reviews, ...parts }, index) => {
    const id = (parts.id ?? last + index + 1) as CardId;
    const card = ankiCard({ nid: id as number as NoteId, did: defaultDeckId, ord: 0, ...parts, id });
    return {
      card,
      mid: mid ?? basic,
      fields: fields ?? [`front ${id}`, `back ${id}`],
      reviews: reviews ?? [],
    };
  });
  await database.runInDatabaseTransaction(async (transaction) => {
    await transaction.runStatements(
      insertSql(notesTable, columns(notesTable)),
      made.map(({ card, mid, fields }) => [
        card.nid,
        `guid ${card.nid}`,
        mid,
        0,
        -1,
        "",
        fields.join(fieldSeparator),
        fields[0] ?? "",
        0,
        0,
        "",
      ]),
    );
    await transaction.runStatements(
      insertSql(cardsTable, columns(cardsTable)),
      made.map(({ card }) => columns(cardsTable).map((column) => card[column as keyof AnkiCard])),
    );
    await transaction.runStatements(
      insertSql(revlogTable, ["id", "cid", "ease", "ivl", "last_ivl", "type"]),
      made.flatMap(({ card, reviews }) =>
        reviews.map((review) => {
          const { at, type } = typeof review === "string" ? { at: review, type: 1 } : review;
          return [new Date(at).getTime() + card.id, card.id, 3, 1, 1, type];
        }),
      ),
    );
  });
  return made.map(({ card }) => card.id);
}
