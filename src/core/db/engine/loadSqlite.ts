import sqlite3InitModule, { type Sqlite3Static } from "@sqlite.org/sqlite-wasm";

/** The database engine. Its warnings are details for us: a statement that fails throws as well. */
export function loadSqlite(): Promise<Sqlite3Static> {
  Object.assign(globalThis, { sqlite3ApiConfig: { warn: console.debug } });
  return sqlite3InitModule();
}
