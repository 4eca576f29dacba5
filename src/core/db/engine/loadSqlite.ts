import sqlite3InitModule, { type Sqlite3Static } from "@sqlite.org/sqlite-wasm";

/** SQLite's warnings go to the debug log: failed statements throw as well. */
export function loadSqlite(): Promise<Sqlite3Static> {
  Object.assign(globalThis, { sqlite3ApiConfig: { warn: console.debug } });
  return sqlite3InitModule();
}
