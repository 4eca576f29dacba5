import { storedSetting } from "../../core/state/storedSetting";

const key = "review_timer_seconds";

/** How many seconds a learner has for a card before it turns by itself; 0 for no limit. */
export const ReviewTimerNotifier = storedSetting<number>({
  read: (store) => store.getNumber(key) ?? 0,
  write: (store, seconds) => store.set(key, seconds),
});
