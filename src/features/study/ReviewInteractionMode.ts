import { storedSetting } from "../../core/state/storedSetting";

/** How a card is rated: by swiping it, or with the buttons below it. */
export type ReviewInteractionMode = "swipe" | "tap";

const key = "review_interaction_mode";

export const ReviewInteractionModeNotifier = storedSetting<ReviewInteractionMode>({
  read: (store) => (store.getString(key) === "tap" ? "tap" : "swipe"),
  write: (store, mode) => store.set(key, mode),
});
