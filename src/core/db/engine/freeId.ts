import type { CollectionReader } from "./AppDatabase";
import type { Table } from "./Table";

/**
 * The first id from `start` on that none of the tables holds, and none of the next `count` either: ids are times, and
 * several rows can be born at once.
 */
export async function freeId<Id extends number>(
  reader: CollectionReader,
  tables: readonly Table[],
  start: number,
  count = 1,
): Promise<Id> {
  const taken = tables.map(
    ({ name }) => `EXISTS (SELECT 1 FROM "${name}" WHERE id BETWEEN candidate.id AND candidate.id + ?2 - 1)`,
  );
  const [found] = await reader.runSelect<{ id: Id }>(
    `WITH RECURSIVE candidate (id) AS (
       VALUES (?1) UNION ALL SELECT id + 1 FROM candidate WHERE ${taken.join(" OR ")}
     ) SELECT max(id) AS id FROM candidate`,
    [start, count],
  );
  return found!.id;
}
