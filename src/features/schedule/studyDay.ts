import { inSeconds } from "../../core/db/engine/inSeconds";
import { addDays, type Day, dayOf, startOfDay } from "../../core/text/days";

/**
 * Whoever studies around midnight means one evening, and remembers the less of it the sooner it comes back. So a study
 * day ends when nobody is awake. Limits, streak and statistics keep to the calendar.
 */
const nightMs = 4 * 3_600_000;

export const studyDayOf = (epochMs: number): Day => dayOf(epochMs - nightMs);

/** The first moment after the study day of `now`, or after one that is some days later; in epoch seconds, as `due` is. */
export function endOfDay(now: number, daysLater = 0): number {
  return inSeconds(startOfDay(addDays(studyDayOf(now), daysLater + 1)) + nightMs);
}
