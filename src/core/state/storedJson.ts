import { storedSetting } from "./storedSetting";

/** A value that lies on the device as JSON, or none. What cannot be read any more is none. */
export const storedJson = <Value>(key: string) =>
  storedSetting<Value | undefined>({
    read: (store) => {
      try {
        return JSON.parse(store.getString(key) ?? "null") ?? undefined;
      } catch {
        return undefined;
      }
    },
    write: (store, value) =>
      value === undefined ? store.remove(key) : store.set(key, JSON.stringify(value)),
  });
