import type { CollectionReader, DatabaseTransaction } from "../engine/AppDatabase";
import type { SqlValue } from "../engine/SqliteConnection";
import type { NotetypeId } from "../ids";
import type { AnkiNotetype } from "./AnkiNotetype";

/** An SQL condition for some cards of a note type. */
export interface CardCondition {
  readonly sql: string;
  readonly params: readonly SqlValue[];
}

export const cardsOf = (id: NotetypeId, ord?: number): CardCondition => ({
  sql: `nid IN (SELECT id FROM notes WHERE mid = ?)${ord === undefined ? "" : " AND ord = ?"}`,
  params: ord === undefined ? [id] : [id, ord],
});

/**
 * The cards that lose their template. `ord` is the number of a template or, in a cloze type, of a blank. If
 * the type changes between the two, only the first card still has a matching question.
 */
export function cardsWithoutTemplate(
  before: AnkiNotetype,
  next: Pick<AnkiNotetype, "type" | "tmpls">,
): CardCondition {
  const isCloze = next.type === 1;
  if (isCloze && before.type === 1) return { sql: "0", params: [] };
  const remainingOrds = isCloze || before.type === 1 ? [0] : next.tmpls.map((template) => template.ord);
  const { sql, params } = cardsOf(before.id);
  return {
    sql: `${sql} AND ord NOT IN (SELECT value FROM json_each(?))`,
    params: [...params, JSON.stringify(remainingOrds)],
  };
}

export async function countCards(reader: CollectionReader, { sql, params }: CardCondition): Promise<number> {
  const [row] = await reader.runSelect<{ count: number }>(
    `SELECT count(*) AS count FROM cards WHERE ${sql}`,
    params,
  );
  return row?.count ?? 0;
}

/** The review log stays, since statistics need it. */
export async function deleteCards(transaction: DatabaseTransaction, { sql, params }: CardCondition) {
  await transaction.runStatement(`DELETE FROM cards WHERE ${sql}`, params);
}
