const table = "values";

export const resultOf = <Value>(request: IDBRequest<Value>): Promise<Value> =>
  new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error);
  });

/** Resolves when everything in this transaction is on the disk. */
export const waitForCommit = ({ transaction }: IDBObjectStore): Promise<void> =>
  new Promise((resolve, reject) => {
    transaction.oncomplete = () => resolve();
    transaction.onabort = () => reject(transaction.error);
  });

/** Opens a key-value table in IndexedDB, whose content survives a crash. */
export async function openIndexedDb(name: string) {
  const request = indexedDB.open(name, 1);
  request.onupgradeneeded = () => request.result.createObjectStore(table);
  const database = await resultOf(request);
  return {
    read: () => database.transaction(table).objectStore(table),
    write: () => database.transaction(table, "readwrite", { durability: "strict" }).objectStore(table),
  };
}

export type IndexedDbTable = Awaited<ReturnType<typeof openIndexedDb>>;
