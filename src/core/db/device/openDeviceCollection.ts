import { type SyncFile, type WorkerFileHandle, writeThrough } from "../../../platform/SyncFile";
import { AppLogger } from "../../AppLogger";
import { DatabaseError } from "../engine/DatabaseError";
import { loadSqlite } from "../engine/loadSqlite";
import { SqliteConnection } from "../engine/SqliteConnection";
import { prepareCollection } from "../setup/prepareCollection";
import { backUpFiles } from "./backUpCollection";
import { readFreelist } from "./freelist";
import { repairFreelist } from "./repairCollection";
import { repairHeader, repairLength } from "./repairHeader";
import { filesName, isLog, restoreFileNames } from "./restoreFileNames";
import { retryWhileLocked } from "./retryWhileLocked";
import { backUpSchema, findSchemaRepairs, haveSameSchema } from "./schemaPages";

const folderName = "collection";
const fileName = "/quorva_kits.sqlite";
/**
 * A backup of SQLite's schema table. It also shows that there was a collection: without it, an emptied
 * database would look like a first start.
 */
const schemaBackupName = "begun";
/** For the database, its write-ahead log, and temporary files. */
const fileCount = 6;
/** The SQLite package creates and deletes such a file at each start, to test the browser. */
const testFilePrefix = ".opfs-sahpool-sync-check-";

/**
 * In a private window, Chromium deletes all files, even open ones, if no folder was requested for ten
 * minutes. After a reload, all cards were gone.
 */
const keepAliveMs = 4 * 60_000;
/** Home has loaded its data by then. */
const afterStartMs = 5000;

/** Opens the collection in the browser's private file system, which only a worker can do. */
export async function openDeviceCollection(): Promise<SqliteConnection> {
  // If `prepareCollection` fails, the connection stays open until the worker ends. Closing it would write the
  // log into the file, which may be damaged.
  const connection = await openDeviceFile();
  prepareCollection(connection, { now: Date.now() });
  repairFreePages(connection);
  const update = () =>
    updateBackup(connection).catch((error) =>
      AppLogger.warning("[Collection] The backup of the schema could not be updated", error),
    );
  setTimeout(update, afterStartMs);
  setInterval(update, keepAliveMs);
  return connection;
}

/** Repairs the freelist. If it is damaged, every write fails. If it is lost, free pages are never reused. */
function repairFreePages(connection: SqliteConnection) {
  try {
    if (!readFreelist(connection)) connection.transaction(() => repairFreelist(connection));
  } catch (error) {
    AppLogger.warning("[Collection] The freelist could not be repaired", error);
  }
}

/** Opens the collection's file without changing its tables. */
export async function openDeviceFile(): Promise<SqliteConnection> {
  const [sqlite] = await Promise.all([loadSqlite(), prepareFiles()]);
  const options = { name: "collection", directory: `/${folderName}`, forceReinitIfPreviouslyFailed: true };
  const pool = await protectFolder(() => sqlite.installOpfsSAHPoolVfs(options));
  // An interrupted first start leaves fewer files. With a single one, SQLite would have none for its log.
  await pool
    .reserveMinimumCapacity(fileCount)
    .catch((error) => AppLogger.warning("[Collection] Not all of SQLite's files could be created", error));
  return new SqliteConnection(sqlite, new pool.OpfsSAHPoolDb(fileName));
}

/**
 * Keeps the SQLite package from deleting the collection. If it cannot open all of its files, it deletes their
 * folder, with everything the learner has. This function also replaces the package's test file with an
 * existing one. On a full disk, the test would fail, and the learner could not even open the app to delete
 * something.
 */
async function protectFolder<Result>(action: () => Promise<Result>): Promise<Result> {
  const { prototype } = FileSystemDirectoryHandle;
  const { getFileHandle, removeEntry } = prototype;
  const existingFile = await findFile();
  const isTestFile = (name: string) => existingFile !== undefined && name.startsWith(testFilePrefix);
  prototype.getFileHandle = async function (name, options) {
    return isTestFile(name) ? existingFile! : getFileHandle.call(this, name, options);
  };
  prototype.removeEntry = async function (name, options) {
    if (options?.recursive && [this.name, name].includes(folderName))
      throw new Error("The collection's folder must not be deleted");
    if (!isTestFile(name)) await removeEntry.call(this, name, options);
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

/** The files of the SQLite package. */
async function filesIn(folder: FileSystemDirectoryHandle) {
  const files = await folder.getDirectoryHandle(filesName, { create: true });
  return files.values() as AsyncIterable<WorkerFileHandle>;
}

/** Updates the backup of the schema. If the database is busy, the next call does it. */
async function updateBackup(connection: SqliteConnection) {
  const folder = await openFolder();
  const handle = await folder.getFileHandle(schemaBackupName, { create: true });
  const backup = backUpSchema(connection);
  if (haveSameSchema(await bytesOf(handle), backup)) return;
  // Moves the schema from the log to the database. If the log were lost, the next change of the schema would
  // get the same version as this one.
  connection.run("PRAGMA wal_checkpoint");
  const file = await (handle as WorkerFileHandle).createSyncAccessHandle();
  try {
    file.truncate(0);
    writeThrough(file, backup, 0);
  } finally {
    file.close();
  }
}

async function prepareFiles() {
  const folder = await openFolder();
  const readingBackup = folder.getFileHandle(schemaBackupName).then(bytesOf, () => undefined);
  // Waits until no other tab has the files. If the package tried too early, it could never open them later.
  await retryWhileLocked(async () => {
    const files: SyncFile[] = [];
    try {
      for await (const file of await filesIn(folder)) files.push(await file.createSyncAccessHandle());
      const database = restoreFileNames(files, fileName);
      const backup = await readingBackup;
      if (database) await repairDatabase(database, files.find(isLog), backup);
      // A log or a backup shows that there was data. An interrupted first start leaves neither of them.
      else if (files.some(isLog) || backup) throw new DatabaseError("The database is empty", "damaged");
    } finally {
      for (const file of files) file.close();
    }
  });
}

async function repairDatabase(file: SyncFile, log?: SyncFile, schemaBackup = new Uint8Array()) {
  const hasValidHeader = repairHeader(file);
  const repairs = findSchemaRepairs(file, schemaBackup, hasValidHeader);
  if (!hasValidHeader) {
    if (repairs.size === 0) return;
    await backUpFiles(file, log, Date.now()).catch((error) =>
      AppLogger.warning("[Collection] The damaged collection could not be backed up", error),
    );
  }
  for (const [place, bytes] of repairs) writeThrough(file, bytes, place);
  repairLength(file);
}

/** An unreadable file counts as empty. */
async function bytesOf(handle: FileSystemFileHandle): Promise<Uint8Array<ArrayBuffer>> {
  const reading = handle.getFile().then((file) => file.arrayBuffer());
  return new Uint8Array(await reading.catch(() => new ArrayBuffer()));
}
