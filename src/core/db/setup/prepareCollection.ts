import { AppLogger } from "../../AppLogger";
import type { SqliteConnection } from "../engine/SqliteConnection";
import { migrateSchema } from "./migrateSchema";
import { seedCollection } from "./seedCollection";

/** Must not change: the repair of damaged collections assumes this size. */
export const pageSize = 8192;

/** Prepares an opened file: settings, migrations and seed data. */
export function prepareCollection(connection: SqliteConnection, { now }: { now: number }) {
  // Must come first. Without an exclusive lock, write-ahead logging needs shared memory, which browsers do
  // not offer for their file system.
  connection.run("PRAGMA locking_mode = EXCLUSIVE");
  // Only affects new files.
  connection.run(`PRAGMA page_size = ${pageSize}`);
  connection.run("PRAGMA journal_mode = WAL");
  connection.run("PRAGMA synchronous = NORMAL");
  // The log's maximum length, in pages, before a checkpoint. Every start reads the log, which would take too
  // long with the default of 1000.
  connection.run("PRAGMA wal_autocheckpoint = 200");
  migrateSchema(connection);
  try {
    seedCollection(connection, { now });
  } catch (error) {
    // The disk may be full. The learner can still study, and the next start tries again.
    AppLogger.error("[Collection] The seed data is not complete", error);
  }
}
