const table = "values";

export const settled = <Value>(request: IDBRequest<Value>): Promise<Value> =>
  new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error);
  });

/** When all that was written by this is on the disk. */
export const committed = ({ transaction }: IDBObjectStore): Promise<void> =>
  new Promise((resolve, reject) => {
    transaction.oncomplete = () => resolve();
    transaction.onabort = () => reject(transaction.error);
  });

/** Values by name in the browser's own database, where what was written outlives a killed app. */
export async function openBrowserTable(name: string) {
  const request = indexedDB.open(name, 1);
  request.onupgradeneeded = () => request.result.createObjectStore(table);
  const database = await settled(request);
  return {
    read: () => database.transaction(table).objectStore(table),
    write: () => database.transaction(table, "readwrite", { durability: "strict" }).objectStore(table),
  };
}

export type BrowserTable = Awaited<ReturnType<typeof openBrowserTable>>;
