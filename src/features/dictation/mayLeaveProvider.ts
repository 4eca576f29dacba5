import { storedSetting } from "../../core/state/storedSetting";

const key = "dictation_may_leave_phone";

/** The learner knows that the phone's own recogniser may send what it hears to whoever made it. */
export const mayLeaveProvider = storedSetting<boolean>({
  read: (store) => store.getBoolean(key) ?? false,
  write: (store, value) => store.set(key, value),
});
