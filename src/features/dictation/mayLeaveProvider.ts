import { storedSetting } from "../../core/state/storedSetting";

const key = "dictation_may_leave_phone";

/** Whether the learner has agreed that the phone's own recognizer may send their speech to its maker. */
export const mayLeaveProvider = storedSetting<boolean>({
  read: (store) => store.getBoolean(key) ?? false,
  write: (store, value) => store.set(key, value),
});
