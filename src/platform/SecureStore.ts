import { type IndexedDbTable, openIndexedDb, resultOf } from "./indexedDb";

/** Encrypted storage for the tokens of a login. */
export interface SecureStore {
  get(key: string): Promise<string | undefined>;
  set(key: string, value: string): Promise<void>;
  remove(key: string): Promise<void>;
}

interface Sealed {
  iv: Uint8Array<ArrayBuffer>;
  content: ArrayBuffer;
}

/** The key is stored in the same table. No value has this name. */
const keyName = " key";

/**
 * Encrypts values with a key that cannot be exported. Someone who copies the browser's files, or a script
 * that reads its storage, cannot use the tokens elsewhere.
 */
export function openSecureStore(): SecureStore {
  let opening: Promise<{ table: IndexedDbTable; key: CryptoKey }> | undefined;

  async function open() {
    const table = await openIndexedDb("secure");
    const stored = await resultOf<CryptoKey | undefined>(table.read().get(keyName));
    if (stored) return { table, key: stored };
    const key = await crypto.subtle.generateKey({ name: "AES-GCM", length: 256 }, false, [
      "encrypt",
      "decrypt",
    ]);
    await resultOf(table.write().put(key, keyName));
    return { table, key };
  }
  const openOnce = () => {
    opening ??= open().catch((error) => {
      opening = undefined;
      throw error;
    });
    return opening;
  };

  return {
    async get(name) {
      const { table, key } = await openOnce();
      const sealed = await resultOf<Sealed | undefined>(table.read().get(name));
      if (!sealed) return undefined;
      const content = await crypto.subtle.decrypt({ name: "AES-GCM", iv: sealed.iv }, key, sealed.content);
      return new TextDecoder().decode(content);
    },
    async set(name, value) {
      const { table, key } = await openOnce();
      const iv = crypto.getRandomValues(new Uint8Array(12));
      const content = await crypto.subtle.encrypt(
        { name: "AES-GCM", iv },
        key,
        new TextEncoder().encode(value),
      );
      await resultOf(table.write().put({ iv, content } satisfies Sealed, name));
    },
    async remove(name) {
      const { table } = await openOnce();
      await resultOf(table.write().delete(name));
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
