import type { Sqlite3Static } from "@sqlite.org/sqlite-wasm";
import { databaseErrorKind, Refusal } from "../../../core/db/engine/DatabaseError";
import { SqliteConnection } from "../../../core/db/engine/SqliteConnection";
import type { SyncFile } from "../../../platform/SyncFile";
import { texts } from "./texts";

/** The database of a package, read-only and separate from the collection. `close` deletes its files. */
export interface PackageDatabase {
  readonly connection: SqliteConnection;
  close(): Promise<void>;
}

export type OpenPackageDatabase = (
  sqlite: Sqlite3Static,
  content: ReadableStream<Uint8Array<ArrayBuffer>>,
) => Promise<PackageDatabase>;

/**
 * Limits how many steps SQLite may run between two pauses. Real collections need a fraction of this,
 * depending on their size. Time is no measure: a query takes ten times as long on a busy phone or in a
 * private window.
 */
const limits = { steps: 30_000_000, stepsPerByte: 2 };
const stepsAtOnce = 100_000;

/** The prefix of the folders that contain these databases. */
export const folderPrefix = "anki_import_";

/** Stores the database in the browser's private file system (OPFS), because it may not fit into memory. */
export const openOnDevice: OpenPackageDatabase = async (sqlite, content) => {
  const name = folderPrefix + crypto.randomUUID();
  const pool = await sqlite.installOpfsSAHPoolVfs({ name, directory: `/${name}`, initialCapacity: 1 });
  try {
    const reader = content.getReader();
    await withCompleteWrites(() => pool.importDb("/package", async () => (await reader.read()).value));
    const connection = guardConnection(sqlite, new pool.OpfsSAHPoolDb("/package"));
    return {
      connection,
      async close() {
        connection.close();
        await pool.removeVfs();
      },
    };
  } catch (error) {
    await pool.removeVfs();
    throw error;
  }
};

/**
 * Browsers report a full disk by an incomplete write, which `importDb` ignores. The package would seem damaged,
 * or its texts would have gaps. All other code that writes files meanwhile treats the error in the same way.
 */
async function withCompleteWrites(action: () => unknown) {
  const { prototype } = (globalThis as unknown as { FileSystemSyncAccessHandle: { prototype: SyncFile } })
    .FileSystemSyncAccessHandle;
  const { write } = prototype;
  prototype.write = function (content, options) {
    const size = write.call(this, content, options);
    if (size !== content.byteLength) throw new DOMException("The disk is full", "QuotaExceededError");
    return size;
  };
  try {
    await action();
  } finally {
    prototype.write = write;
  }
}

/** For tests, which have no OPFS. */
export const openInMemory: OpenPackageDatabase = async (sqlite, content) => {
  const bytes = new Uint8Array(await new Response(content).arrayBuffer());
  // Turns off the write-ahead log, which would need a second file.
  if (bytes.length > 19) bytes.fill(1, 18, 20);
  const database = new sqlite.oo1.DB(":memory:");
  const { SQLITE_DESERIALIZE_FREEONCLOSE, SQLITE_DESERIALIZE_READONLY, sqlite3_deserialize } = sqlite.capi;
  const flags = SQLITE_DESERIALIZE_FREEONCLOSE | SQLITE_DESERIALIZE_READONLY;
  const place = sqlite.wasm.allocFromTypedArray(bytes);
  database.checkRc(sqlite3_deserialize(database, "main", place, bytes.length, bytes.length, flags));
  const connection = guardConnection(sqlite, database);
  return { connection, close: async () => connection.close() };
};

/** Errors in this database are damage of the package, not of the learner's collection. */
class PackageConnection extends SqliteConnection {
  override select(...args: Parameters<SqliteConnection["select"]>) {
    try {
      return super.select(...args);
    } catch (error) {
      throw asPackageDamage(error);
    }
  }

  override *each<Row>(...args: Parameters<SqliteConnection["each"]>): Generator<Row, void> {
    try {
      yield* super.each<Row>(...args);
    } catch (error) {
      throw asPackageDamage(error);
    }
  }
}

const asPackageDamage = (error: unknown) =>
  databaseErrorKind(error) === "damaged" ? new Refusal(texts.damagedCollection) : error;

function guardConnection(sqlite: Sqlite3Static, database: ConstructorParameters<typeof SqliteConnection>[1]) {
  const connection = new PackageConnection(sqlite, database);
  connection.run("PRAGMA trusted_schema = OFF");
  connection.run("PRAGMA query_only = ON");
  // A hostile database could make a query run for ever, and so block all other work of the database worker.
  const [{ bytes }] = connection.rows<{ bytes: number }>(
    "SELECT page_count * page_size AS bytes FROM pragma_page_count, pragma_page_size",
  ) as [{ bytes: number }];
  let steps = 0;
  const resetTimer = setInterval(() => {
    steps = 0;
  }, 500);
  const isStuck = () => {
    steps += stepsAtOnce;
    return Number(steps > limits.steps + bytes * limits.stepsPerByte);
  };
  sqlite.capi.sqlite3_progress_handler(database, stepsAtOnce, isStuck, 0);
  const close = connection.close.bind(connection);
  connection.close = () => {
    clearInterval(resetTimer);
    close();
  };
  return connection;
}
