import { storedSetting } from "../../core/state/storedSetting";

const key = "study_guide_offered";

/** Whether the learner knows the swipe gestures or has declined the guide. It is no longer offered then. */
export const guideOffered = storedSetting<boolean>({
  read: (store) => store.getBoolean(key) ?? false,
  write: (store, value) => store.set(key, value),
});
