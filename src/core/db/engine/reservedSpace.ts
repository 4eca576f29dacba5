import { databaseErrorKind } from "./DatabaseError";

/** Disk space reserved for deletions: SQLite writes a log before it deletes, which fails on a full disk. */
const fileName = "spare.room";
const size = 8 * 1024 * 1024;

/**
 * Prefix of the folders with damaged collections. Backup copies among them are deleted when space runs out. A
 * collection that was moved there to start with a new one is no copy, and always stays.
 */
export const damagedPrefix = "damaged.";
export const backupName = "collection.sqlite";

let isNeeded = false;
let reservation: Promise<void> | undefined;

/** Reserves the space, unless a deletion has needed it since the app started. */
export async function reserveSpace(): Promise<void> {
  if (isNeeded) return;
  reservation = reserveFile().catch(async (error) => {
    if (databaseErrorKind(error) !== "full") throw error;
    await removeBackups();
    await reserveFile();
  });
  await reservation;
}

/** Retries an action on a full disk after freeing the reserved space. */
export async function withReservedSpace<Result>(action: () => Promise<Result>): Promise<Result> {
  try {
    return await action();
  } catch (error) {
    if (databaseErrorKind(error) !== "full") throw error;
    isNeeded = true;
    // `reserveSpace` tests with a larger file whether there is enough space. That file must be gone first.
    await reservation?.catch(() => {});
    const root = await navigator.storage.getDirectory();
    await root.removeEntry(fileName).catch(() => {});
    await removeBackups();
    return action();
  }
}

/** Reserves the space if it is not reserved yet, but never the last space: studying needs that. */
async function reserveFile(): Promise<void> {
  const root = await navigator.storage.getDirectory();
  const handle = await root.getFileHandle(fileName, { create: true });
  if ((await handle.getFile()).size === size) return;
  let file: FileSystemWritableFileStream | undefined;
  try {
    file = await handle.createWritable();
    // Tests whether twice the size fits, since browsers overestimate the free space.
    await file.write(new Uint8Array(2 * size));
    await file.truncate(size);
    await file.close();
  } catch (error) {
    await file?.abort().catch(() => {});
    await root.removeEntry(fileName);
    throw error;
  }
}

async function removeBackups(): Promise<void> {
  const root = await navigator.storage.getDirectory();
  const names: string[] = [];
  for await (const name of root.keys()) if (name.startsWith(damagedPrefix)) names.push(name);
  for (const name of names) {
    const folder = await root.getDirectoryHandle(name);
    const isCopy = await folder.getFileHandle(backupName).then(
      () => true,
      () => false,
    );
    if (isCopy) await root.removeEntry(name, { recursive: true });
  }
}
