import { storedSetting } from "../../core/state/storedSetting";

/** The order of the day's reviews. It does not change which cards these are. */
export type ReviewOrder = "dueDate" | "random";

const key = "review_order";

export const ReviewOrderNotifier = storedSetting<ReviewOrder>({
  read: (store) => (store.getString(key) === "random" ? "random" : "dueDate"),
  write: (store, order) => store.set(key, order),
});
