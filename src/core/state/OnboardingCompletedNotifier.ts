import { storedSetting } from "./storedSetting";

const key = "has_completed_card_onboarding";

/** Set once the learner has agreed and started, or left the study guide. It never goes back. */
export const OnboardingCompletedNotifier = storedSetting<boolean>({
  read: (store) => store.getBoolean(key) ?? false,
  write: (store) => store.set(key, true),
});
