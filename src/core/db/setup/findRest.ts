import { troubleOf } from "../engine/DatabaseError";
import type { SqliteConnection } from "../engine/SqliteConnection";

export interface TableRest {
  name: string;
  sql: string;
  /** For the rows before, between and behind the places that cannot be read. */
  queries: readonly string[];
}

export function damagedTables(connection: SqliteConnection): Omit<TableRest, "queries">[] {
  const check = "SELECT 1 FROM pragma_quick_check(?) WHERE quick_check <> 'ok' LIMIT 1";
  // SQLite's own one first: it wants to read that for each table that gets another name.
  const tables =
    "SELECT name, sql FROM sqlite_schema WHERE type = 'table' ORDER BY name <> 'sqlite_sequence'";
  return connection
    .rows<{ name: string; sql: string }>(tables)
    .filter(({ name }) => unlessDamaged(() => connection.rows(check, [name]).length > 0) ?? true);
}

/** Of the tables in which something cannot be read. */
export const findRest = (connection: SqliteConnection): TableRest[] =>
  damagedTables(connection).map((table) => ({ ...table, queries: queriesForRest(connection, table.name) }));

function queriesForRest(connection: SqliteConnection, table: string): string[] {
  const queries: string[] = [];
  const rowsFrom = (id: number) => `FROM "${table}" WHERE rowid >= ${id} ORDER BY rowid`;
  const canRead = (id: number) =>
    unlessDamaged(() => connection.rows(`SELECT * ${rowsFrom(id)} LIMIT 1`)) !== undefined;
  let start: number | undefined = Number.MIN_SAFE_INTEGER;
  while (start !== undefined) {
    let next: number = start;
    let count = 0;
    const isWhole = unlessDamaged(() => {
      for (const row of connection.each<{ "row id": number }>(
        `SELECT rowid AS "row id", * ${rowsFrom(next)}`,
      )) {
        next = row["row id"] + 1;
        count += 1;
      }
      return true;
    });
    // One more step would be into the damage.
    queries.push(`SELECT * ${rowsFrom(start)} LIMIT ${isWhole ? -1 : count}`);
    start = isWhole ? undefined : findReadable(next, canRead);
  }
  return queries;
}

/** The first id behind a damaged place from which reading can go on. */
function findReadable(damagedId: number, canRead: (id: number) => boolean): number | undefined {
  let [damaged, readable] = [damagedId, damagedId + 1];
  while (!canRead(readable)) {
    if (readable === Number.MAX_SAFE_INTEGER) return undefined;
    damaged = readable;
    readable = Math.min(damagedId + 2 * (readable - damagedId), Number.MAX_SAFE_INTEGER);
  }
  while (readable - damaged > 1) {
    const middle = Math.floor((damaged + readable) / 2);
    if (canRead(middle)) readable = middle;
    else damaged = middle;
  }
  return readable;
}

function unlessDamaged<Result>(action: () => Result): Result | undefined {
  try {
    return action();
  } catch (error) {
    if (troubleOf(error) !== "damaged") throw error;
    return undefined;
  }
}
