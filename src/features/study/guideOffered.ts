import { storedSetting } from "../../core/state/storedSetting";

const key = "study_guide_offered";

/** The learner knows that cards can be swiped, or wants to hear no more of it. */
export const guideOffered = storedSetting<boolean>({
  read: (store) => store.getBoolean(key) ?? false,
  write: (store, value) => store.set(key, value),
});
