import type { AppDatabase, DatabaseTransaction } from "../engine/AppDatabase";

const pagesAtOnce = 100;

const copyName = "collection.sqlite";

/**
 * For what is done about a damaged collection and cannot be undone. The copy is a plain SQLite file, with all that the log
 * has, for whoever can mend more.
 */
export async function copyCollectionAside(database: AppDatabase, now: number): Promise<void> {
  const root = await navigator.storage.getDirectory();
  const name = `damaged.${now}`;
  const folder = await root.getDirectoryHandle(name, { create: true });
  try {
    const handle = await folder.getFileHandle(copyName, { create: true });
    // In a transaction, nobody writes meanwhile.
    await database.runInDatabaseTransaction((reader) => copyPages(reader, handle), { quiet: true });
  } catch (error) {
    await root.removeEntry(name, { recursive: true });
    throw error;
  }
}

/**
 * The copies stay as long as there is room for them. What was put aside to begin anew is no copy: it stays in any case.
 */
export async function removeCopies(): Promise<void> {
  const root = await navigator.storage.getDirectory();
  const names: string[] = [];
  for await (const name of root.keys()) if (name.startsWith("damaged.")) names.push(name);
  for (const name of names) {
    const folder = await root.getDirectoryHandle(name);
    const isCopy = await folder.getFileHandle(copyName).then(
      () => true,
      () => false,
    );
    if (isCopy) await root.removeEntry(name, { recursive: true });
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
