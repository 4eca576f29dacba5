import { storedSetting } from "../../core/state/storedSetting";

/** How the learner rates cards: by swiping, or with the buttons below. */
export type ReviewInteractionMode = "swipe" | "tap";

const key = "review_interaction_mode";

export const ReviewInteractionModeNotifier = storedSetting<ReviewInteractionMode>({
  read: (store) => (store.getString(key) === "tap" ? "tap" : "swipe"),
  write: (store, mode) => store.set(key, mode),
});
