/** For what nobody else may read: the keys of a login. */
export interface SecureStore {
  get(key: string): Promise<string | undefined>;
  set(key: string, value: string): Promise<void>;
  remove(key: string): Promise<void>;
}

interface Sealed {
  iv: Uint8Array<ArrayBuffer>;
  content: ArrayBuffer;
}

const table = "values";
/** Beside the values, under a name that no value has. */
const keyName = " key";

const settled = <Value>(request: IDBRequest<Value>): Promise<Value> =>
  new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error);
  });

/**
 * Encrypts with a key that the browser keeps to itself: whoever copies the files of the browser, or reads its storage
 * from a script, finds nothing to sign in with elsewhere.
 */
export function openSecureStore(name = "secure"): SecureStore {
  let opening: Promise<{ database: IDBDatabase; key: CryptoKey }> | undefined;

  async function open() {
    const request = indexedDB.open(name, 1);
    request.onupgradeneeded = () => request.result.createObjectStore(table);
    const database = await settled(request);
    const stored = await settled<CryptoKey | undefined>(read(database).get(keyName));
    if (stored) return { database, key: stored };
    const key = await crypto.subtle.generateKey({ name: "AES-GCM", length: 256 }, false, [
      "encrypt",
      "decrypt",
    ]);
    await settled(write(database).put(key, keyName));
    return { database, key };
  }
  const read = (database: IDBDatabase) => database.transaction(table).objectStore(table);
  const write = (database: IDBDatabase) => database.transaction(table, "readwrite").objectStore(table);
  const opened = () => {
    opening ??= open().catch((error) => {
      opening = undefined;
      throw error;
    });
    return opening;
  };

  return {
    async get(name) {
      const { database, key } = await opened();
      const sealed = await settled<Sealed | undefined>(read(database).get(name));
      if (!sealed) return undefined;
      const content = await crypto.subtle.decrypt({ name: "AES-GCM", iv: sealed.iv }, key, sealed.content);
      return new TextDecoder().decode(content);
    },
    async set(name, value) {
      const { database, key } = await opened();
      const iv = crypto.getRandomValues(new Uint8Array(12));
      const content = await crypto.subtle.encrypt(
        { name: "AES-GCM", iv },
        key,
        new TextEncoder().encode(value),
      );
      await settled(write(database).put({ iv, content } satisfies Sealed, name));
    },
    async remove(name) {
      const { database } = await opened();
      await settled(write(database).delete(name));
    },
  };
}

export function memorySecureStore(start: Record<string, string> = {}): SecureStore {
  const values = new Map(Object.entries(start));
  return {
    get: async (key) => values.get(key),
    set: async (key, value) => {
      values.set(key, value);
    },
    remove: async (key) => {
      values.delete(key);
    },
  };
}
