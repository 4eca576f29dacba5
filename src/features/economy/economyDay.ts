import { atom, type Getter } from "../../core/state/atom";
import { todayProvider } from "../../core/state/todayProvider";
import { addDays, type Day, dayOf } from "../../core/text/days";
import { appClockProvider } from "./AppClock";
import { storedProfile } from "./storedProfile";

/** The day for which the daily pools were last filled. */
const filledDay = atom((get) => get(storedProfile)?.lastResetDate);

/**
 * The day that study, energy and gems count for. The date can fall back to the previous day, if the learner
 * travels west or corrects the clock. Then the later day continues, so that no day grants its energy twice.
 */
export function economyDay(get: Getter): Day {
  // Subscribes to the date, so that screens update at midnight.
  get(todayProvider);
  const today = dayOf(get(appClockProvider).now());
  const tomorrow = addDays(today, 1);
  return get(filledDay) === tomorrow ? tomorrow : today;
}
