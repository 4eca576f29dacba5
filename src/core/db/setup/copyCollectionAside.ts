import type { AppDatabase, DatabaseTransaction } from "../engine/AppDatabase";

const pagesAtOnce = 100;

/**
 * For what is done about a damaged collection and cannot be undone. The copy is a plain SQLite file, with all that the log
 * has, for whoever can mend more.
 *
 * @returns What deletes it again.
 */
export async function copyCollectionAside(database: AppDatabase, now: number): Promise<() => Promise<void>> {
  const root = await navigator.storage.getDirectory();
  const name = `damaged.${now}`;
  const folder = await root.getDirectoryHandle(name, { create: true });
  const remove = () => root.removeEntry(name, { recursive: true });
  try {
    const handle = await folder.getFileHandle("collection.sqlite", { create: true });
    // In a transaction, nobody writes meanwhile.
    await database.runInDatabaseTransaction((reader) => copyPages(reader, handle), { quiet: true });
    return remove;
  } catch (error) {
    await remove();
    throw error;
  }
}

async function copyPages(reader: DatabaseTransaction, handle: FileSystemFileHandle) {
  const file = await handle.createWritable();
  try {
    for (let first = 1; ; first += pagesAtOnce) {
      const pages = await reader.runSelect<{ data: Uint8Array<ArrayBuffer> }>(
        "SELECT data FROM sqlite_dbpage WHERE pgno BETWEEN ? AND ?",
        [first, first + pagesAtOnce - 1],
      );
      await file.write(new Blob(pages.map(({ data }) => data)));
      if (pages.length < pagesAtOnce) break;
    }
    await file.close();
  } catch (error) {
    await file.abort().catch(() => {});
    throw error;
  }
}
