import { storedSetting } from "../../core/state/storedSetting";

const key = "support_has_written";

/** Set once somebody has written to support from this phone without an account: answers may come here. */
export const HasWrittenNotifier = storedSetting<boolean>({
  read: (store) => store.getBoolean(key) ?? false,
  write: (store, hasWritten) => store.set(key, hasWritten),
});
