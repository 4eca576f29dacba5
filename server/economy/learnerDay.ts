/** A date in the learner's time zone, such as "2026-03-09". */
export type LearnerDay = string & { readonly of?: "learnerDay" };

const hour = 3600_000;
/** The time zones in which a day begins first and last. */
const earliestZone = 14 * hour;
const latestZone = -12 * hour;
/** How old a reported day can be, because phones may be offline. */
const maxOfflineMs = 31 * 24 * hour;

const dayAt = (time: number): LearnerDay => new Date(time).toISOString().slice(0, 10);

export const daysBefore = (day: LearnerDay, count: number) => dayAt(Date.parse(day) - count * 24 * hour);

/** The date in the time zone where days begin last. */
export const earliestDayAt = (time: number) => dayAt(time + latestZone);

/**
 * Returns the date that a phone sends, limited to those that are possible in some time zone. Changing the
 * phone's clock gains no further day.
 */
export function learnerDay(date: string | undefined, now: number): LearnerDay {
  if (date === undefined) return dayAt(now);
  const [first, last] = [dayAt(now + latestZone - maxOfflineMs), dayAt(now + earliestZone)];
  if (date > last) return last;
  return date < first ? first : date;
}
