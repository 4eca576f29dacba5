import type { PreferenceStore } from "../../platform/PreferenceStore";
import { AppLogger } from "../AppLogger";
import { storedSetting } from "./storedSetting";

/** What lies on the device as JSON, or nothing. What cannot be read any more is nothing, too. */
export function readJson<Value>(store: PreferenceStore, key: string): Value | undefined {
  try {
    return JSON.parse(store.getString(key) ?? "null") ?? undefined;
  } catch (error) {
    AppLogger.warning(`[Preferences] ${key} cannot be read, and begins anew`, error);
    return undefined;
  }
}

export function writeJson<Value>(store: PreferenceStore, key: string, value: Value | undefined): void {
  if (value === undefined) store.remove(key);
  else store.set(key, JSON.stringify(value));
}

/** A value that lies on the device as JSON, or none. */
export const storedJson = <Value>(key: string) =>
  storedSetting<Value | undefined>({
    read: (store) => readJson(store, key),
    write: (store, value) => writeJson(store, key, value),
  });
