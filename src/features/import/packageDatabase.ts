import type { Sqlite3Static } from "@sqlite.org/sqlite-wasm";
import { AppLogger } from "../../core/AppLogger";
import type { AppDatabase } from "../../core/db/engine/AppDatabase";
import { SqliteConnection } from "../../core/db/engine/SqliteConnection";
import { isMediaInDoubt } from "../../core/db/storedMedia";
import { mediaPacks } from "../../platform/MediaStore";
import { forgetUnusedMedia } from "./forgetUnusedMedia";

/** A stranger's database, open for reading only and apart from the collection. Closing it removes what it took. */
export interface PackageDatabase {
  readonly connection: SqliteConnection;
  close(): Promise<void>;
}

export type OpenPackageDatabase = (
  sqlite: Sqlite3Static,
  content: ReadableStream<Uint8Array<ArrayBuffer>>,
) => Promise<PackageDatabase>;

/** In milliseconds, without a pause for others. An honest collection of any size needs a part of it. */
const longestStep = 20_000;

const folderPrefix = "anki_import_";

/** Lays the database down in the device's private files, so that its length does not matter to the memory. */
export const openOnDevice: OpenPackageDatabase = async (sqlite, content) => {
  // Nobody waits for a look through a hundred thousand notes.
  looking.abort();
  await removal;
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

let removal: Promise<void> | undefined;
const looking = new AbortController();

/**
 * At start-up: an app that was killed during an import left its files behind, and so did decks that were deleted. Nobody
 * else removes them. A package that the app was started with waits for that, so that its own files stay.
 */
export function removeLeftoverImports(collection: AppDatabase) {
  removal = removeLeftovers(collection).catch((error) =>
    AppLogger.warning("[Import] Leftovers stay until the next start", error),
  );
}

async function removeLeftovers(collection: AppDatabase) {
  await mediaPacks.refresh();
  const packs = mediaPacks.namesByPack();
  // Without packs, the collection is left to whoever needs it.
  if (packs.length > 0 && (await isMediaInDoubt(collection)))
    await forgetUnusedMedia(collection, packs, looking.signal).catch((error) => {
      if (!looking.signal.aborted) throw error;
    });
  await mediaPacks.removeUnfinished(async (names) => {
    const found = await collection.runSelect(
      "SELECT 1 FROM media WHERE fname IN (SELECT value FROM json_each(?)) LIMIT 1",
      [JSON.stringify(names)],
    );
    return found.length > 0;
  });
  const root = await navigator.storage.getDirectory();
  for await (const name of root.keys())
    if (name.startsWith(folderPrefix)) await root.removeEntry(name, { recursive: true });
}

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

function guarded(sqlite: Sqlite3Static, database: ConstructorParameters<typeof SqliteConnection>[1]) {
  const connection = new SqliteConnection(sqlite, database);
  connection.run("PRAGMA trusted_schema = OFF");
  connection.run("PRAGMA query_only = ON");
  // A stranger's tables may take for ever to read, and meanwhile nobody could cancel, or open a card.
  let lastPause = performance.now();
  const pulse = setInterval(() => (lastPause = performance.now()), 500);
  const isStuck = () => Number(performance.now() - lastPause > longestStep);
  sqlite.capi.sqlite3_progress_handler(database, 100_000, isStuck, 0);
  const close = connection.close.bind(connection);
  connection.close = () => {
    clearInterval(pulse);
    close();
  };
  return connection;
}
