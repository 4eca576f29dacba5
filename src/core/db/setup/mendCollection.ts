import type { JobKey } from "../engine/AppDatabase";
import { troubleOf } from "../engine/DatabaseError";
import { databaseJob } from "../engine/DatabaseServer";
import type { SqliteConnection } from "../engine/SqliteConnection";
import { indexes, triggers } from "./migrateSchema";

interface Mending {
  /** Goes on without what cannot be read. So are decks called then whose names are lost, with a number. */
  lostDeck?: string;
}

/** The answer is whether nothing is damaged any more. */
export const mendCollection: JobKey<Mending, boolean> = { name: "mendCollection" };

/** Indexes say nothing that the tables do not. Where only they are damaged, nothing is lost. */
export const mendCollectionJob = databaseJob(mendCollection, async ({ lostDeck }, { read, write }) => {
  // Before the transaction: after a look at something damaged, SQLite writes nothing more in the same one.
  const rest = lostDeck ? await read(findRest) : [];
  return write((connection) => {
    try {
      forget(connection, "type = 'index' AND sql IS NOT NULL");
      for (const part of rest) renew(connection, part);
      for (const sql of [...indexes, ...triggers]) connection.run(sql);
      if (lostDeck) {
        connection.run("DELETE FROM cards WHERE nid NOT IN (SELECT id FROM notes)");
        connection.run(
          `INSERT INTO decks (id, name, mtime_secs, usn, common, kind)
           SELECT did, ? || ' ' || row_number() OVER (ORDER BY did), unixepoch(), -1, x'', x''
           FROM (SELECT DISTINCT did FROM cards WHERE did NOT IN (SELECT id FROM decks))`,
          [lostDeck],
        );
      }
    } catch (error) {
      // The old ones come back, and SQLite has to hear of it.
      connection.rollback();
      connection.run("PRAGMA writable_schema = RESET");
      throw error;
    }
    return damagedTables(connection).length === 0;
  });
});

/** To drop something, SQLite would have to read it. So it is forgotten, and its pages stay unused. */
function forget(connection: SqliteConnection, what: string) {
  connection.run("PRAGMA writable_schema = ON");
  connection.run(`DELETE FROM sqlite_schema WHERE ${what}`);
  connection.run("PRAGMA writable_schema = RESET");
}

interface TableRest {
  name: string;
  sql: string;
  /** For the rows before the first and behind the last place that cannot be read. */
  queries: readonly string[];
}

function damagedTables(connection: SqliteConnection): Omit<TableRest, "queries">[] {
  const check = "SELECT 1 FROM pragma_quick_check(?) WHERE quick_check <> 'ok' LIMIT 1";
  return connection
    .rows<{ name: string; sql: string }>("SELECT name, sql FROM sqlite_schema WHERE type = 'table'")
    .filter(({ name }) => unlessDamaged(() => connection.rows(check, [name]).length > 0) ?? true);
}

function findRest(connection: SqliteConnection): TableRest[] {
  return damagedTables(connection).map((table) => {
    const queries: string[] = [];
    for (const order of ["ASC", "DESC"]) {
      const query = `SELECT * FROM "${table.name}" ORDER BY rowid ${order}`;
      let rows = 0;
      const isWhole = unlessDamaged(() => {
        for (const _ of connection.each(query)) rows += 1;
        return true;
      });
      queries.push(`${query} LIMIT ${isWhole ? -1 : rows}`);
      if (isWhole) break;
    }
    return { ...table, queries };
  });
}

function renew(connection: SqliteConnection, { name, sql, queries }: TableRest) {
  connection.run(sql.replace(name, "mended"));
  for (const query of queries) connection.run(`INSERT OR IGNORE INTO mended ${query}`);
  forget(connection, `tbl_name = '${name}'`);
  connection.run(`ALTER TABLE mended RENAME TO "${name}"`);
}

function unlessDamaged<Result>(action: () => Result): Result | undefined {
  try {
    return action();
  } catch (error) {
    if (troubleOf(error) !== "damaged") throw error;
    return undefined;
  }
}
