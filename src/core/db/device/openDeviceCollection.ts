import { type SyncFile, type WorkerFileHandle, writeThrough } from "../../../platform/SyncFile";
import { AppLogger } from "../../AppLogger";
import { DatabaseError } from "../engine/DatabaseError";
import { loadSqlite } from "../engine/loadSqlite";
import { SqliteConnection } from "../engine/SqliteConnection";
import { prepareCollection } from "../setup/prepareCollection";
import { copyFilesAside } from "./copyCollectionAside";
import { findFreePages } from "./freePages";
import { filesName, giveNamesBack, isLog } from "./giveNamesBack";
import { renewFreePages } from "./mendCollection";
import { mendFirstBytes, mendLength } from "./mendFirstBytes";
import { areSameCopies, copyTableList, findTableList } from "./tableList";
import { whenFree } from "./whenFree";

const folderName = "collection";
const fileName = "/quorva_kits.sqlite";
/**
 * A copy of the list of tables, beside the database. Where it is, there has been one, so that an emptied database does not
 * pass for a first start.
 */
const copyName = "begun";
/** For the database, its log, and what SQLite sorts. */
const fileCount = 6;
/** The SQLite package makes such a file at each start, and deletes it, to see whether the browser is too old. */
const trialName = ".opfs-sahpool-sync-check-";

/**
 * In a private window, Chromium forgets the files in all folders when nobody has asked for a folder in ten minutes, even
 * those that are open. Whoever then loaded the page again found no cards.
 */
const askAgainMs = 4 * 60_000;
/** When home has all that it asks for. */
const afterStartMs = 5000;

/** Opens the collection in the device's private file system; only a worker may do so. */
export async function openDeviceCollection(): Promise<SqliteConnection> {
  // One that fails is not closed: SQLite would first write the log into the file, which is to stay as it is.
  const connection = await openDeviceFile();
  prepareCollection(connection, { now: Date.now() });
  mendFreePages(connection);
  const keep = () =>
    keepTableList(connection).catch((error) =>
      AppLogger.warning("[Collection] There is no new copy of its list of tables", error),
    );
  setTimeout(keep, afterStartMs);
  setInterval(keep, askAgainMs);
  return connection;
}

/** A list of them that makes no sense would let nothing be written, and one that is lost would leave them unused. */
function mendFreePages(connection: SqliteConnection) {
  try {
    if (!findFreePages(connection)) connection.transaction(() => renewFreePages(connection));
  } catch (error) {
    AppLogger.warning("[Collection] Its free pages stay unused", error);
  }
}

/** The collection's file as it is. */
export async function openDeviceFile(): Promise<SqliteConnection> {
  const [sqlite] = await Promise.all([loadSqlite(), prepareFiles()]);
  const options = { name: "collection", directory: `/${folderName}`, forceReinitIfPreviouslyFailed: true };
  const pool = await keepingFolder(() => sqlite.installOpfsSAHPoolVfs(options));
  // A first start that was cut short has left fewer. With one, SQLite would have none for its log.
  await pool
    .reserveMinimumCapacity(fileCount)
    .catch((error) => AppLogger.warning("[Collection] It has fewer files than usual", error));
  return new SqliteConnection(sqlite, new pool.OpfsSAHPoolDb(fileName));
}

/**
 * When the SQLite package cannot take hold of all its files, it deletes their folder, and with it everything that the
 * learner has. So it does not get the means to. And a full phone has no room for the file of its trial, not even to let
 * the learner in to delete something: one that is there serves as well.
 */
async function keepingFolder<Result>(action: () => Promise<Result>): Promise<Result> {
  const { prototype } = FileSystemDirectoryHandle;
  const { getFileHandle, removeEntry } = prototype;
  const present = await findFile();
  const isTrial = (name: string) => present !== undefined && name.startsWith(trialName);
  prototype.getFileHandle = async function (name, options) {
    return isTrial(name) ? present! : getFileHandle.call(this, name, options);
  };
  prototype.removeEntry = async function (name, options) {
    if (options?.recursive && [this.name, name].includes(folderName))
      throw new Error("The collection's folder is kept");
    if (!isTrial(name)) await removeEntry.call(this, name, options);
  };
  try {
    return await action();
  } finally {
    Object.assign(prototype, { getFileHandle, removeEntry });
  }
}

async function findFile(): Promise<FileSystemFileHandle | undefined> {
  for await (const file of await filesIn(await openFolder())) return file;
  return undefined;
}

async function openFolder(): Promise<FileSystemDirectoryHandle> {
  const root = await navigator.storage.getDirectory();
  return root.getDirectoryHandle(folderName, { create: true });
}

/** The SQLite package's own. */
async function filesIn(folder: FileSystemDirectoryHandle) {
  const files = await folder.getDirectoryHandle(filesName, { create: true });
  return files.values() as AsyncIterable<WorkerFileHandle>;
}

/** Where the database is busy, the next time is early enough. */
async function keepTableList(connection: SqliteConnection) {
  const folder = await openFolder();
  const handle = await folder.getFileHandle(copyName, { create: true });
  const before = await bytesOf(handle);
  const copy = copyTableList(connection);
  if (areSameCopies(before, copy)) return;
  // A list that stands only in the log can be lost with its end. The next one would have the same number.
  connection.run("PRAGMA wal_checkpoint");
  const file = await (handle as WorkerFileHandle).createSyncAccessHandle();
  try {
    file.truncate(0);
    writeThrough(file, copy, 0);
  } finally {
    file.close();
  }
}

async function prepareFiles() {
  const folder = await openFolder();
  const copying = folder.getFileHandle(copyName).then(bytesOf, () => undefined);
  // The package must not even try while another tab still has the files: it could never take hold of them later.
  await whenFree(async () => {
    const files: SyncFile[] = [];
    try {
      for await (const file of await filesIn(folder)) files.push(await file.createSyncAccessHandle());
      const database = giveNamesBack(files, fileName);
      const copy = await copying;
      if (database) await mendDatabase(database, files.find(isLog), copy);
      // A first start that was cut short leaves the other kind of journal, and nothing is lost.
      else if (files.some(isLog) || copy) throw new DatabaseError("The database is empty", "damaged");
    } finally {
      for (const file of files) file.close();
    }
  });
}

async function mendDatabase(file: SyncFile, log?: SyncFile, copy = new Uint8Array()) {
  const isClear = mendFirstBytes(file);
  const lost = findTableList(file, copy, isClear);
  if (!isClear) {
    if (lost.size === 0) return;
    await copyFilesAside(file, log, Date.now()).catch((error) =>
      AppLogger.warning("[Collection] There is no copy of the damaged one", error),
    );
  }
  for (const [place, bytes] of lost) writeThrough(file, bytes, place);
  mendLength(file);
}

/** One that cannot be read is as good as empty. */
async function bytesOf(handle: FileSystemFileHandle): Promise<Uint8Array<ArrayBuffer>> {
  const reading = handle.getFile().then((file) => file.arrayBuffer());
  return new Uint8Array(await reading.catch(() => new ArrayBuffer()));
}
