export type PreferenceValue = string | number | boolean;

/** The learner's settings. Reading is immediate; writing goes through to the device. */
export interface PreferenceStore {
  getString(key: string): string | undefined;
  getNumber(key: string): number | undefined;
  getBoolean(key: string): boolean | undefined;
  set(key: string, value: PreferenceValue): void;
  remove(key: string): void;
}

function preferencesOver(
  values: Map<string, PreferenceValue>,
  save: (key: string, value: PreferenceValue | undefined) => void,
): PreferenceStore {
  return {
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

/** Reads everything once; fails where the browser gives the page no storage. */
export function openPreferenceStore(storage: Storage = localStorage): PreferenceStore {
  const values = new Map<string, PreferenceValue>();
  for (const key of Object.keys(storage)) {
    if (!key.startsWith(prefix)) continue;
    try {
      values.set(key.slice(prefix.length), JSON.parse(storage.getItem(key) ?? "") as PreferenceValue);
    } catch {
      console.warn(`[Preferences] ${key} cannot be read and counts as not set`);
    }
  }
  return preferencesOver(values, (key, value) => {
    if (value === undefined) storage.removeItem(prefix + key);
    else storage.setItem(prefix + key, JSON.stringify(value));
  });
}

export function memoryPreferenceStore(start: Record<string, PreferenceValue> = {}): PreferenceStore {
  return preferencesOver(new Map(Object.entries(start)), () => {});
}
