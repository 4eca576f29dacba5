import { dayOf } from "../text/days";
import { atom } from "./atom";
import { clockProvider } from "./services";

const minuteOf = (time: number) => Math.floor(time / 60_000);

const lastUpdate = atom<number | undefined>(undefined);

function untilNextHour(now: number): number {
  const next = new Date(now);
  next.setHours(next.getHours() + 1, 0, 0, 0);
  return next.getTime() - now;
}

/**
 * The current time for screens, in epoch milliseconds. It is updated every full hour, and so at midnight, and
 * when the learner returns to the app, since phones stop the timers of hidden apps.
 */
export const presentTimeProvider = atom(
  (get) => get(lastUpdate) ?? get(clockProvider).now(),
  (get, set) => {
    const now = get(clockProvider).now();
    // Each change reloads data, so one within the same minute is skipped.
    if (minuteOf(now) !== minuteOf(get(presentTimeProvider))) set(lastUpdate, now);
    return untilNextHour(now);
  },
);

presentTimeProvider.onMount = (updateTime) => {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const update = () => {
    clearTimeout(timer);
    timer = setTimeout(update, updateTime());
  };
  update();
  globalThis.document?.addEventListener("visibilitychange", update);
  return () => {
    clearTimeout(timer);
    globalThis.document?.removeEventListener("visibilitychange", update);
  };
};

/** The local calendar day. It changes at midnight, and everything that depends on it as well. */
export const todayProvider = atom((get) => dayOf(get(presentTimeProvider)));
