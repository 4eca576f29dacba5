import { type BrowserTable, committed, openBrowserTable, settled } from "./browserTable";

export type PreferenceValue = string | number | boolean;

/** The learner's settings. Reading is immediate; writing goes through to the device. */
export interface PreferenceStore {
  getString(key: string): string | undefined;
  getNumber(key: string): number | undefined;
  getBoolean(key: string): boolean | undefined;
  set(key: string, value: PreferenceValue): void;
  remove(key: string): void;
  /** Settles when what a killed app had lost is put back, or cannot be. */
  readonly mended: Promise<void>;
  /** Settles when all that was set until now outlives a killed app. */
  saved(): Promise<void>;
}

function preferencesOver(
  values: Map<string, PreferenceValue>,
  save: (key: string, value: PreferenceValue | undefined) => void,
  { mended, saved }: Pick<PreferenceStore, "mended" | "saved">,
): PreferenceStore {
  return {
    mended,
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
      // Each answer sets a dozen values, of which few are new.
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
/** Counts the changes, to tell which of them were lost. */
const countKey = "preferenceChanges";

interface Change {
  value?: PreferenceValue;
  count: number;
}

/**
 * Reads everything once; fails where the browser gives the page no storage. What is written to `localStorage` reaches
 * the disk some seconds later, and a phone that kills the app takes it along. So the browser's database keeps each
 * change as well, and what got lost is put back right after the start; then `onMended` is called.
 */
export function openPreferenceStore(onMended: () => void): PreferenceStore {
  const values = new Map<string, PreferenceValue>();
  for (const key of Object.keys(localStorage)) {
    if (!key.startsWith(prefix)) continue;
    try {
      values.set(key.slice(prefix.length), JSON.parse(localStorage.getItem(key) ?? "") as PreferenceValue);
    } catch {
      console.warn(`[Preferences] ${key} cannot be read and counts as not set`);
    }
  }
  let isFull = false;
  const store = (key: string, { value, count }: Change) => {
    try {
      if (value === undefined) localStorage.removeItem(prefix + key);
      else localStorage.setItem(prefix + key, JSON.stringify(value));
      if (!isFull) localStorage.setItem(countKey, String(count));
    } catch (error) {
      // Some five million letters. The browser's database takes more: without a count, the next start believes only that.
      isFull = true;
      localStorage.removeItem(countKey);
      console.warn(`[Preferences] There is no room for ${key}`, error);
    }
  };
  const knownCount = Number(localStorage.getItem(countKey) ?? 0);
  const changedSince = new Set<string>();
  let count = knownCount;

  const opening = openBrowserTable("preferences");
  const mending = opening.then(async (table) => {
    const kept = table.read();
    const [keys, changes] = await Promise.all([settled(kept.getAllKeys()), settled<Change[]>(kept.getAll())]);
    const lost = changes
      .map((change, index) => ({ key: String(keys[index]), change }))
      .filter(({ key, change }) => change.count > knownCount && !changedSince.has(key));
    for (const { key, change } of lost) {
      if (change.value === undefined) values.delete(key);
      else values.set(key, change.value);
      count = Math.max(count, change.count);
      store(key, { ...change, count });
    }
    if (lost.length > 0) onMended();
  });
  const mended = mending.catch((error) =>
    console.warn("[Preferences] The last changes may be missing", error),
  );

  let unsaved = new Map<string, Change>();
  let saving = Promise.resolve();
  /** What changed together is there together after the next start, or not at all. */
  async function saveChanges(table: BrowserTable) {
    const changes = unsaved;
    unsaved = new Map();
    const kept = table.write();
    for (const [key, change] of changes) kept.put(change, key);
    await committed(kept);
  }
  const save = (key: string, value: PreferenceValue | undefined) => {
    count += 1;
    const change = { value, count };
    store(key, change);
    changedSince.add(key);
    if (unsaved.size === 0) saving = opening.then(saveChanges).catch(() => {});
    unsaved.set(key, change);
  };
  return preferencesOver(values, save, { mended, saved: () => saving });
}

export function memoryPreferenceStore(start: Record<string, PreferenceValue> = {}): PreferenceStore {
  return preferencesOver(new Map(Object.entries(start)), () => {}, {
    mended: Promise.resolve(),
    saved: async () => {},
  });
}
