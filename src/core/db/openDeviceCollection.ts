import sqlite3InitModule from "@sqlite.org/sqlite-wasm";
import { troubleOf } from "./DatabaseError";
import { prepareCollection } from "./prepareCollection";
import { SqliteConnection } from "./SqliteConnection";

const fileName = "/quorva_kits.sqlite";

/** A tab that was just closed may hold the file for a moment longer. */
const patienceMs = 5000;

/** Opens the collection in the device's private file system; only a worker may do so. */
export async function openDeviceCollection(): Promise<SqliteConnection> {
  const sqlite = await sqlite3InitModule();
  const options = { name: "collection", directory: "/collection", forceReinitIfPreviouslyFailed: true };
  const giveUp = Date.now() + patienceMs;
  for (;;) {
    try {
      const pool = await sqlite.installOpfsSAHPoolVfs(options);
      const connection = new SqliteConnection(sqlite, new pool.OpfsSAHPoolDb(fileName));
      try {
        prepareCollection(connection, { now: Date.now() });
        return connection;
      } catch (error) {
        connection.close();
        throw error;
      }
    } catch (error) {
      if (troubleOf(error) !== "openElsewhere" || Date.now() > giveUp) throw error;
      await new Promise((resolve) => setTimeout(resolve, 100));
    }
  }
}
