import { type AnkiCard, ankiCard } from "../../core/db/AnkiCard";
import { fieldSeparator } from "../../core/db/AnkiNote";
import type { AppDatabase } from "../../core/db/engine/AppDatabase";
import type { Table } from "../../core/db/engine/Table";
import { insertStatement, type TableRow } from "../../core/db/engine/TableRow";
import { type CardId, defaultDeckId, type NoteId, type NotetypeId } from "../../core/db/ids";
import { noteSortColumns } from "../../core/db/noteSortColumns";
import { StockKind } from "../../core/db/notetypes/AnkiNotetype";
import { stockNotetypeForKind } from "../../core/db/setup/buildStockNotetypes";
import { cardsTable, notesTable, revlogTable } from "../../core/db/tables";

export interface TestCard extends Partial<AnkiCard> {
  /** The fields of its note. */
  fields?: readonly string[];
  mid?: NotetypeId;
  /** The times of earlier reviews. The type of each defaults to 1 (review). */
  reviews?: readonly (string | { at: string; type: number; ease?: number; isExtra?: boolean })[];
}

/** For tests: adds cards to the collection, each with its own note. Their ids are 1, 2, 3 … by default. */
export async function addTestCards(database: AppDatabase, cards: readonly TestCard[]): Promise<CardId[]> {
  const [{ last }] = (await database.runSelect<{ last: number }>(
    "SELECT coalesce(max(id), 0) AS last FROM cards",
  )) as [{ last: number }];
  const basic = stockNotetypeForKind(StockKind.basic).id;
  const testCards = cards.map(({ fields, mid, reviews, ...parts }, index) => {
    const id = (parts.id ?? last + index + 1) as CardId;
    const card = ankiCard({
      nid: id as number as NoteId,
      did: defaultDeckId,
      ord: 0,
      reps: reviews?.length ?? 0,
      ...parts,
      id,
    });
    return {
      card,
      mid: mid ?? basic,
      fields: fields ?? [`front ${id}`, `back ${id}`],
      reviews: reviews ?? [],
    };
  });
  await database.runInDatabaseTransaction(async (transaction) => {
    const insert = async <Of extends Table>(table: Of, row: Partial<TableRow<Of>>) => {
      const { sql, params } = insertStatement(table, row);
      await transaction.runStatement(sql, params);
    };
    for (const { card, mid, fields, reviews } of testCards) {
      await insert(notesTable, {
        id: card.nid,
        guid: `guid ${card.nid}`,
        mid,
        mod: 0,
        usn: -1,
        tags: "",
        flds: fields.join(fieldSeparator),
        ...noteSortColumns(fields[0]),
        flags: 0,
        data: "",
      });
      await insert(cardsTable, card);
      for (const review of reviews) {
        const { at, ...log } = typeof review === "string" ? { at: review, type: 1 } : review;
        const id = new Date(at).getTime() + card.id;
        await insert(revlogTable, { id, cid: card.id, ease: 3, ivl: 1, lastIvl: 1, ...log });
      }
    }
  });
  return testCards.map(({ card }) => card.id);
}
