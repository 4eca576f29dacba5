import { dayOf } from "../text/days";
import { atom } from "./atom";
import { clockProvider } from "./services";

const minuteOf = (time: number) => Math.floor(time / 60_000);

const lastLook = atom<number | undefined>(undefined);

function untilNextHour(now: number): number {
  const next = new Date(now);
  next.setHours(next.getHours() + 1, 0, 0, 0);
  return next.getTime() - now;
}

/**
 * The time as screens know it, in epoch milliseconds. They look at the clock again on each full hour, midnight among
 * them, and when the learner comes back to the app: a phone stops the timers of an app that is not seen.
 */
export const presentTimeProvider = atom(
  (get) => get(lastLook) ?? get(clockProvider).now(),
  (get, set) => {
    const now = get(clockProvider).now();
    // Whoever has just asked would otherwise fetch everything a second time.
    if (minuteOf(now) !== minuteOf(get(presentTimeProvider))) set(lastLook, now);
    return untilNextHour(now);
  },
);

presentTimeProvider.onMount = (look) => {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const lookAgain = () => {
    clearTimeout(timer);
    timer = setTimeout(lookAgain, look());
  };
  lookAgain();
  globalThis.document?.addEventListener("visibilitychange", lookAgain);
  return () => {
    clearTimeout(timer);
    globalThis.document?.removeEventListener("visibilitychange", lookAgain);
  };
};

/** The local calendar day; what depends on it changes at midnight by itself. */
export const todayProvider = atom((get) => dayOf(get(presentTimeProvider)));
