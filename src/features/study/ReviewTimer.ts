import { storedSetting } from "../../core/state/storedSetting";

const key = "review_timer_seconds";

/** Seconds until a card flips by itself. 0 means no limit. */
export const ReviewTimerNotifier = storedSetting<number>({
  read: (store) => store.getNumber(key) ?? 0,
  write: (store, seconds) => store.set(key, seconds),
});
