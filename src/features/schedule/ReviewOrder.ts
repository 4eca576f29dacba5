import { storedSetting } from "../../core/state/storedSetting";

/** How the day's reviews follow each other. Which ones they are, their due dates say. */
export type ReviewOrder = "dueDate" | "random";

const key = "review_order";

export const ReviewOrderNotifier = storedSetting<ReviewOrder>({
  read: (store) => (store.getString(key) === "random" ? "random" : "dueDate"),
  write: (store, order) => store.set(key, order),
});
