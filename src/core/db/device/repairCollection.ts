import type { JobKey } from "../engine/AppDatabase";
import { databaseJob } from "../engine/DatabaseServer";
import type { SqliteConnection } from "../engine/SqliteConnection";
import { indexes, triggers } from "../setup/migrateSchema";
import {
  damagedTables,
  exposeLeafPages,
  findReadableRows,
  type ReadableRows,
  unlessDamaged,
} from "./findReadableRows";
import { rebuildFreelist, writeFreelist } from "./freelist";

interface RepairOptions {
  /** Salvages damaged tables, without the unreadable rows. Decks without a name get this one and a number. */
  lostDeck?: string;
}

/** Returns whether the collection is intact afterwards. */
export const repairCollection: JobKey<RepairOptions, boolean> = { name: "repairCollection" };

/** Rebuilds the indexes, which loses nothing, and with `lostDeck` also the damaged tables. */
export const repairCollectionJob = databaseJob(repairCollection, async ({ lostDeck }, { read, write }) => {
  if (!lostDeck && (await read(haveLostRows))) return false;
  // Runs before the transaction: once SQLite has read something damaged, it refuses to write in the same one.
  const readable = lostDeck ? await read(findReadableRows) : [];
  return write((connection) => {
    try {
      // With a damaged freelist, every write would fail.
      const freelist = writeFreelist(connection, { firstPage: 0, count: 0 });
      deleteSchemaEntry(connection, "type = 'index' AND sql IS NOT NULL");
      for (const table of readable) rebuildTable(connection, table);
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
      const isWhole = repairFreelist(connection);
      if (!isWhole) writeFreelist(connection, freelist);
      return isWhole;
    } catch (error) {
      // The rollback restores the old schema, and SQLite has to read it again.
      connection.rollback();
      connection.run("PRAGMA writable_schema = RESET");
      throw error;
    }
  });
});

/**
 * Whether the indexes have more rows than their table. If the phone failed to write a page, an older version
 * of the page is still there. It looks valid, but leads to fewer rows. Only the indexes show that, so they
 * must not be rebuilt then.
 */
function haveLostRows(connection: SqliteConnection): boolean {
  const indexes = connection
    .rows<{ name: string; table: string; condition: string }>(
      `SELECT name, tbl_name AS "table", iif(sql LIKE '% WHERE %', substr(sql, instr(sql, ' WHERE ')), '') AS condition
       FROM sqlite_schema WHERE type = 'index' AND sql IS NOT NULL`,
    )
    .map(({ name, table, condition }) => {
      // `count(*)` would ignore `INDEXED BY`.
      const count = (how: string) => `(SELECT count(rowid) FROM ${table} ${how}${condition})`;
      const sql = `SELECT ${count(`INDEXED BY ${name}`)} > ${count("NOT INDEXED")} AS hasMore`;
      return { table, hasMore: unlessDamaged(() => connection.rows<{ hasMore: 0 | 1 }>(sql)[0]!.hasMore) };
    });
  // If only one index has more rows, it may be an old version itself. So another one of the same table must
  // agree, or be unreadable.
  return indexes.some(
    (index) =>
      index.hasMore === 1 &&
      indexes.some((other) => other !== index && other.table === index.table && other.hasMore !== 0),
  );
}

/** Rebuilds the freelist, unless a table is damaged: pages that it no longer leads to would count as free. */
export function repairFreelist(connection: SqliteConnection): boolean {
  const isWhole = damagedTables(connection).length === 0;
  if (isWhole) writeFreelist(connection, rebuildFreelist(connection));
  return isWhole;
}

/** Deletes only the schema entry: `DROP` would fail on damaged pages. The freelist is rebuilt afterwards. */
function deleteSchemaEntry(connection: SqliteConnection, condition: string) {
  connection.run("PRAGMA writable_schema = ON");
  connection.run(`DELETE FROM sqlite_schema WHERE ${condition}`);
  connection.run("PRAGMA writable_schema = RESET");
}

function rebuildTable(connection: SqliteConnection, table: ReadableRows) {
  const { name, sql, leaves, queries } = table;
  if (name === "sqlite_sequence") {
    // Has the last id of each table with AUTOINCREMENT. SQLite recreates it for the next such table.
    deleteSchemaEntry(connection, `name = '${name}'`);
    connection.run("CREATE TABLE repaired (id INTEGER PRIMARY KEY AUTOINCREMENT)");
    connection.run("DROP TABLE repaired");
    return;
  }
  connection.run(sql.replace(name, "repaired"));
  exposeLeafPages(connection, table, leaves);
  for (const query of queries) connection.run(`INSERT OR IGNORE INTO repaired ${query}`);
  deleteSchemaEntry(connection, `tbl_name = '${name}' OR name LIKE 'leaf%'`);
  connection.run(`ALTER TABLE repaired RENAME TO "${name}"`);
}
