import type { PreferenceStore } from "../../platform/PreferenceStore";
import { AppLogger } from "../AppLogger";
import { storedSetting } from "./storedSetting";

/** Reads a stored value. Returns `undefined` if there is none, or if it is not valid JSON. */
export function readJson<Value>(store: PreferenceStore, key: string): Value | undefined {
  try {
    return JSON.parse(store.getString(key) ?? "null") ?? undefined;
  } catch (error) {
    AppLogger.warning(`[Preferences] The stored value of ${key} is invalid, and is ignored`, error);
    return undefined;
  }
}

export function writeJson<Value>(store: PreferenceStore, key: string, value: Value | undefined): void {
  if (value === undefined) store.remove(key);
  else store.set(key, JSON.stringify(value));
}

/** A setting that is stored as JSON. `undefined` if it is not set. */
export const storedJson = <Value>(key: string) =>
  storedSetting<Value | undefined>({
    read: (store) => readJson(store, key),
    write: (store, value) => writeJson(store, key, value),
  });
