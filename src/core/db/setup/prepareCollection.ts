import { AppLogger } from "../../AppLogger";
import type { SqliteConnection } from "../engine/SqliteConnection";
import { migrateSchema } from "./migrateSchema";
import { seedCollection } from "./seedCollection";

/** Of every collection: damaged ones are mended by it. */
export const pageSize = 8192;

/** What a freshly opened file needs before its first statement: settings, the current schema, the seed data. */
export function prepareCollection(connection: SqliteConnection, { now }: { now: number }) {
  // The lock comes first: the private file system has no shared memory, which write-ahead logging needs without it.
  connection.run("PRAGMA locking_mode = EXCLUSIVE");
  // For a new file.
  connection.run(`PRAGMA page_size = ${pageSize}`);
  connection.run("PRAGMA journal_mode = WAL");
  connection.run("PRAGMA synchronous = NORMAL");
  // Every start reads through the log, in pages. The usual thousand take longer than all the rest of this.
  connection.run("PRAGMA wal_autocheckpoint = 200");
  migrateSchema(connection);
  try {
    seedCollection(connection, { now });
  } catch (error) {
    // On a full phone, say. The learner's own cards can be read all the same; the next start tries again.
    AppLogger.error("[Collection] The seed data is not complete", error);
  }
}
