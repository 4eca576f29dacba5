import type { CollectionReader } from "./AppDatabase";
import type { Table } from "./Table";

/** The first id from `start` that no table uses. Ids are times, which rows created together would share. */
export async function freeId<Id extends number>(
  reader: CollectionReader,
  tables: readonly Table[],
  start: number,
): Promise<Id> {
  const [found] = await reader.runSelect<{ id: Id }>(`SELECT ${freeIdSql(tables, "?1")} AS id`, [start]);
  return found!.id;
}

/** The same as a subquery. With `count`, that many consecutive ids are free. */
export function freeIdSql(tables: readonly Table[], start: string, count = "1"): string {
  const conditions = tables.map(
    ({ name }) =>
      `EXISTS (SELECT 1 FROM "${name}" WHERE id BETWEEN candidate.id AND candidate.id + ${count} - 1)`,
  );
  return `(WITH RECURSIVE candidate (id) AS (
     VALUES (${start}) UNION ALL SELECT id + 1 FROM candidate WHERE ${conditions.join(" OR ")}
   ) SELECT max(id) FROM candidate)`;
}
