import { loadSqlite } from "../src/core/db/loadSqlite";

/** Opens the collection's file with the bare engine, and reads one row. */
const sqlite = await loadSqlite();
const pool = await sqlite.installOpfsSAHPoolVfs({ name: "collection", directory: "/collection" });
const database = new pool.OpfsSAHPoolDb("/quorva_kits.sqlite");
database.exec("PRAGMA locking_mode = EXCLUSIVE; PRAGMA journal_mode = WAL");
database.selectValue("SELECT count(*) FROM col");
self.postMessage("open");
