import type { Sqlite3Static } from "@sqlite.org/sqlite-wasm";
import { Refusal, troubleOf } from "../../../core/db/engine/DatabaseError";
import { SqliteConnection } from "../../../core/db/engine/SqliteConnection";
import { texts } from "./texts";

/** A stranger's database, open for reading only and apart from the collection. Closing it removes what it took. */
export interface PackageDatabase {
  readonly connection: SqliteConnection;
  close(): Promise<void>;
}

export type OpenPackageDatabase = (
  sqlite: Sqlite3Static,
  content: ReadableStream<Uint8Array<ArrayBuffer>>,
) => Promise<PackageDatabase>;

/**
 * How many steps of the engine there may be without a pause for others: an honest collection needs a part of them, told by
 * its size. The clock says nothing: on a busy phone, or in a private window, the same reading takes ten times as long.
 */
const most = { steps: 30_000_000, stepsPerByte: 2 };
const stepsAtOnce = 100_000;

/** The names of their folders begin so. */
export const folderPrefix = "anki_import_";

/** Lays the database down in the device's private files, so that its length does not matter to the memory. */
export const openOnDevice: OpenPackageDatabase = async (sqlite, content) => {
  const name = folderPrefix + crypto.randomUUID();
  const pool = await sqlite.installOpfsSAHPoolVfs({ name, directory: `/${name}`, initialCapacity: 1 });
  try {
    const reader = content.getReader();
    await pool.importDb("/package", async () => (await reader.read()).value);
    const connection = guarded(sqlite, new pool.OpfsSAHPoolDb("/package"));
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

/** For tests, where there are no private files. */
export const openInMemory: OpenPackageDatabase = async (sqlite, content) => {
  const bytes = new Uint8Array(await new Response(content).arrayBuffer());
  // A file in write-ahead mode wants a second file beside it.
  if (bytes.length > 19) bytes.fill(1, 18, 20);
  const database = new sqlite.oo1.DB(":memory:");
  const { SQLITE_DESERIALIZE_FREEONCLOSE, SQLITE_DESERIALIZE_READONLY, sqlite3_deserialize } = sqlite.capi;
  const flags = SQLITE_DESERIALIZE_FREEONCLOSE | SQLITE_DESERIALIZE_READONLY;
  const place = sqlite.wasm.allocFromTypedArray(bytes);
  database.checkRc(sqlite3_deserialize(database, "main", place, bytes.length, bytes.length, flags));
  const connection = guarded(sqlite, database);
  return { connection, close: async () => connection.close() };
};

/** What cannot be read in it is damage of the package, not of the learner's collection. */
class PackageConnection extends SqliteConnection {
  override select(...asked: Parameters<SqliteConnection["select"]>) {
    try {
      return super.select(...asked);
    } catch (error) {
      throw asDamageOfPackage(error);
    }
  }

  override *each<Row>(...asked: Parameters<SqliteConnection["each"]>): Generator<Row, void> {
    try {
      yield* super.each<Row>(...asked);
    } catch (error) {
      throw asDamageOfPackage(error);
    }
  }
}

const asDamageOfPackage = (error: unknown) =>
  troubleOf(error) === "damaged" ? new Refusal(texts.damagedCollection) : error;

function guarded(sqlite: Sqlite3Static, database: ConstructorParameters<typeof SqliteConnection>[1]) {
  const connection = new PackageConnection(sqlite, database);
  connection.run("PRAGMA trusted_schema = OFF");
  connection.run("PRAGMA query_only = ON");
  // A stranger's tables may take for ever to read, and meanwhile nobody could cancel, or open a card.
  const [{ bytes }] = connection.rows<{ bytes: number }>(
    "SELECT page_count * page_size AS bytes FROM pragma_page_count, pragma_page_size",
  ) as [{ bytes: number }];
  let steps = 0;
  const pulse = setInterval(() => {
    steps = 0;
  }, 500);
  const isStuck = () => {
    steps += stepsAtOnce;
    return Number(steps > most.steps + bytes * most.stepsPerByte);
  };
  sqlite.capi.sqlite3_progress_handler(database, stepsAtOnce, isStuck, 0);
  const close = connection.close.bind(connection);
  connection.close = () => {
    clearInterval(pulse);
    close();
  };
  return connection;
}
