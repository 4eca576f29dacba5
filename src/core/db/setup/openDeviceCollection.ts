import type { SyncFile, WorkerFileHandle } from "../../../platform/SyncFile";
import { DatabaseError, troubleOf } from "../engine/DatabaseError";
import { loadSqlite } from "../engine/loadSqlite";
import { SqliteConnection } from "../engine/SqliteConnection";
import { prepareCollection } from "./prepareCollection";

const folderName = "collection";
const fileName = "/quorva_kits.sqlite";

/** A tab that was just closed may hold the files for a moment longer. */
const patienceMs = 15_000;

/** Opens the collection in the device's private file system; only a worker may do so. */
export async function openDeviceCollection(): Promise<SqliteConnection> {
  const connection = await openDeviceFile();
  try {
    prepareCollection(connection, { now: Date.now() });
    return connection;
  } catch (error) {
    connection.close();
    throw error;
  }
}

/** The collection's file as it is. */
export async function openDeviceFile(): Promise<SqliteConnection> {
  const [sqlite] = await Promise.all([loadSqlite(), waitForFiles()]);
  const options = { name: "collection", directory: `/${folderName}`, forceReinitIfPreviouslyFailed: true };
  const pool = await keepingFiles(() => sqlite.installOpfsSAHPoolVfs(options));
  return new SqliteConnection(sqlite, new pool.OpfsSAHPoolDb(fileName));
}

/**
 * When the SQLite package cannot take hold of all its files, it deletes their folder, and with it everything that the
 * learner has. Where one bit of the name that it writes before a database has changed, it empties that file. So it does not
 * get the means to.
 */
async function keepingFiles<Result>(action: () => Promise<Result>): Promise<Result> {
  const folders = FileSystemDirectoryHandle.prototype;
  const { removeEntry } = folders;
  folders.removeEntry = async function (name, options) {
    if (options?.recursive && [this.name, name].includes(folderName))
      throw new Error("The collection's folder is kept");
    return removeEntry.call(this, name, options);
  };
  const files = (globalThis as unknown as { FileSystemSyncAccessHandle: { prototype: SyncFile } })
    .FileSystemSyncAccessHandle.prototype;
  const { truncate } = files;
  files.truncate = function (size) {
    if (holdsDatabase(this)) throw new DatabaseError("The collection's file has lost its name", "damaged");
    truncate.call(this, size);
  };
  try {
    return await action();
  } finally {
    folders.removeEntry = removeEntry;
    files.truncate = truncate;
  }
}

const startOfDatabase = "SQLite format 3";

function holdsDatabase(file: SyncFile): boolean {
  const start = new Uint8Array(startOfDatabase.length);
  file.read(start, { at: 4096 });
  return new TextDecoder().decode(start) === startOfDatabase;
}

/** The package must not even try while another tab still has the files: it could never take hold of them later. */
async function waitForFiles() {
  const giveUp = Date.now() + patienceMs;
  const root = await navigator.storage.getDirectory();
  const folder = await root.getDirectoryHandle(folderName, { create: true });
  for (;;) {
    try {
      await tryFiles(folder);
      return;
    } catch (error) {
      if (troubleOf(error) !== "openElsewhere" || Date.now() > giveUp) throw error;
      await new Promise((resolve) => setTimeout(resolve, 50));
    }
  }
}

async function tryFiles(folder: FileSystemDirectoryHandle) {
  for await (const entry of folder.values()) {
    if (entry.kind === "directory") await tryFiles(entry as FileSystemDirectoryHandle);
    else (await (entry as WorkerFileHandle).createSyncAccessHandle()).close();
  }
}
