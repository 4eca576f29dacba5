import { type IndexedDbTable, openIndexedDb, resultOf, waitForCommit } from "./indexedDb";

export type PreferenceValue = string | number | boolean;

/** The learner's settings. Reads are synchronous, and writes are saved in the background. */
export interface PreferenceStore {
  getString(key: string): string | undefined;
  getNumber(key: string): number | undefined;
  getBoolean(key: string): boolean | undefined;
  set(key: string, value: PreferenceValue): void;
  remove(key: string): void;
  /** Resolves when changes that were lost in a crash have been restored, or could not be. */
  readonly repaired: Promise<void>;
  /** Resolves when all changes so far would survive a crash, or could not be saved. */
  saved(): Promise<void>;
}

function preferencesOver(
  values: Map<string, PreferenceValue>,
  save: (key: string, value: PreferenceValue | undefined) => void,
  { repaired, saved }: Pick<PreferenceStore, "repaired" | "saved">,
): PreferenceStore {
  return {
    repaired,
    saved,
    getString: (key) => {
      const value = values.get(key);
      return typeof value === "string" ? value : undefined;
    },
    getNumber: (key) => {
      const value = values.get(key);
      return typeof value === "number" ? value : undefined;
    },
    getBoolean: (key) => {
      const value = values.get(key);
      return typeof value === "boolean" ? value : undefined;
    },
    set: (key, value) => {
      // Each response of the server sets a dozen values, of which few have changed.
      if (values.get(key) === value) return;
      values.set(key, value);
      save(key, value);
    },
    remove: (key) => {
      values.delete(key);
      save(key, undefined);
    },
  };
}

const prefix = "preference.";
/** The number of changes so far, which tells which of them were lost. */
const countKey = "preferenceChanges";

interface Change {
  value?: PreferenceValue;
  count: number;
}

/**
 * Reads all settings. Throws if the browser gives the page no storage. `localStorage` is written to disk
 * seconds later, and a killed app loses these changes. So IndexedDB also stores each change. Right after the
 * start, lost ones are restored, and `onRepaired` is called.
 */
export function openPreferenceStore(onRepaired: () => void): PreferenceStore {
  const values = new Map<string, PreferenceValue>();
  for (const key of Object.keys(localStorage)) {
    if (!key.startsWith(prefix)) continue;
    try {
      values.set(key.slice(prefix.length), JSON.parse(localStorage.getItem(key) ?? "") as PreferenceValue);
    } catch {
      console.warn(`[Preferences] The stored value of ${key} is invalid, and is ignored`);
    }
  }
  let isFull = false;
  const store = (key: string, { value, count }: Change) => {
    try {
      if (value === undefined) localStorage.removeItem(prefix + key);
      else localStorage.setItem(prefix + key, JSON.stringify(value));
      if (!isFull) localStorage.setItem(countKey, String(count));
    } catch (error) {
      // `localStorage` is limited to about five million characters, unlike IndexedDB. Without a count, the
      // next start takes all values from IndexedDB.
      isFull = true;
      localStorage.removeItem(countKey);
      console.warn(`[Preferences] localStorage has no space for ${key}`, error);
    }
  };
  const savedCount = Number(localStorage.getItem(countKey) ?? 0);
  const changedKeys = new Set<string>();
  let count = savedCount;

  const opening = openIndexedDb("preferences");
  const repairing = opening.then(async (table) => {
    const storedChanges = table.read();
    const [keys, changes] = await Promise.all([
      resultOf(storedChanges.getAllKeys()),
      resultOf<Change[]>(storedChanges.getAll()),
    ]);
    const lostChanges = changes
      .map((change, index) => ({ key: String(keys[index]), change }))
      .filter(({ key, change }) => change.count > savedCount && !changedKeys.has(key));
    for (const { key, change } of lostChanges) {
      if (change.value === undefined) values.delete(key);
      else values.set(key, change.value);
      count = Math.max(count, change.count);
      store(key, { ...change, count });
    }
    if (lostChanges.length > 0) onRepaired();
  });
  const repaired = repairing.catch((error) =>
    console.warn("[Preferences] Lost changes could not be restored", error),
  );

  let unsavedChanges = new Map<string, Change>();
  let saving = Promise.resolve();
  /** Saves changes that were made together in one transaction. */
  async function saveChanges(table: IndexedDbTable) {
    const changes = unsavedChanges;
    unsavedChanges = new Map();
    const storedChanges = table.write();
    for (const [key, change] of changes) storedChanges.put(change, key);
    await waitForCommit(storedChanges);
  }
  const save = (key: string, value: PreferenceValue | undefined) => {
    count += 1;
    const change = { value, count };
    store(key, change);
    changedKeys.add(key);
    if (unsavedChanges.size === 0) saving = opening.then(saveChanges).catch(() => {});
    unsavedChanges.set(key, change);
  };
  return preferencesOver(values, save, { repaired, saved: () => saving });
}

export function memoryPreferenceStore(start: Record<string, PreferenceValue> = {}): PreferenceStore {
  return preferencesOver(new Map(Object.entries(start)), () => {}, {
    repaired: Promise.resolve(),
    saved: async () => {},
  });
}
