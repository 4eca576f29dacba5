import { storedSetting } from "./storedSetting";

const key = "has_completed_card_onboarding";

/** Set when the learner agrees and starts, or leaves the study guide. Never reset. */
export const OnboardingCompletedNotifier = storedSetting<boolean>({
  read: (store) => store.getBoolean(key) ?? false,
  write: (store) => store.set(key, true),
});
