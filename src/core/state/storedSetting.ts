import type { PreferenceStore } from "../../platform/PreferenceStore";
import { atom } from "./atom";
import { preferenceStoreProvider } from "./services";

/** A setting that is read from the device once. A change takes effect at once, and is then stored. */
export function storedSetting<Value>({
  read,
  write,
}: {
  read(store: PreferenceStore): Value;
  write(store: PreferenceStore, value: Value): void;
}) {
  const changed = atom<{ value: Value } | undefined>(undefined);
  const stored = atom((get) => read(get(preferenceStoreProvider)));
  return atom(
    (get) => {
      const change = get(changed);
      return change ? change.value : get(stored);
    },
    (get, set, value: Value) => {
      set(changed, { value });
      write(get(preferenceStoreProvider), value);
    },
  );
}
