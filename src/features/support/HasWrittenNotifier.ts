import { storedSetting } from "../../core/state/storedSetting";

const key = "support_has_written";

/** Whether somebody has written to support from this phone. Only then can a guest receive replies. */
export const HasWrittenNotifier = storedSetting<boolean>({
  read: (store) => store.getBoolean(key) ?? false,
  write: (store, hasWritten) => store.set(key, hasWritten),
});
