import type { CollectionReader } from "./AppDatabase";
import type { Table } from "./Table";

/** The first id from `start` on that none of the tables holds: ids are times, and two rows can be born at once. */
export async function freeId<Id extends number>(
  reader: CollectionReader,
  tables: readonly Table[],
  start: number,
): Promise<Id> {
  const taken = tables.map(({ name }) => `EXISTS (SELECT 1 FROM "${name}" WHERE id = candidate.id)`);
  const [found] = await reader.runSelect<{ id: Id }>(
    `WITH RECURSIVE candidate (id) AS (
       VALUES (?) UNION ALL SELECT id + 1 FROM candidate WHERE ${taken.join(" OR ")}
     ) SELECT max(id) AS id FROM candidate`,
    [start],
  );
  return found!.id;
}
