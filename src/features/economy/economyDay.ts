import { atom, type Getter } from "../../core/state/atom";
import { todayProvider } from "../../core/state/todayProvider";
import { addDays, type Day, dayOf } from "../../core/text/days";
import { appClockProvider } from "./AppClock";
import { storedProfile } from "./storedProfile";

/** The day whose energy and gems the phone has. */
const filledDay = atom((get) => get(storedProfile)?.lastResetDate);

/**
 * The day that study, energy and gems count for. Whoever travels west, or whose clock is set right, may come back to a day
 * that was over. It brings nothing twice.
 */
export function economyDay(get: Getter): Day {
  // What is on screen follows it past midnight.
  get(todayProvider);
  const today = dayOf(get(appClockProvider).now());
  const tomorrow = addDays(today, 1);
  return get(filledDay) === tomorrow ? tomorrow : today;
}
