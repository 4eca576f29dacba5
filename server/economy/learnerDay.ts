/** A calendar day where the learner is, as "2026-03-09". */
export type LearnerDay = string & { readonly of?: "learnerDay" };

const hour = 3600_000;
/** The first and the last places on earth to begin a day. */
const earliestZone = 14 * hour;
const latestZone = -12 * hour;
/** So long a phone may have been without a network. */
const longestAway = 31 * 24 * hour;

const dayAt = (time: number): LearnerDay => new Date(time).toISOString().slice(0, 10);

export const daysBefore = (day: LearnerDay, count: number) => dayAt(Date.parse(day) - count * 24 * hour);

/** The day that it is in the last places to begin one. */
export const earliestDayAt = (time: number) => dayAt(time + latestZone);

/** The day that a phone names, as far as it can be so anywhere; a clock that was set brings no further day. */
export function learnerDay(named: string | undefined, now: number): LearnerDay {
  if (named === undefined) return dayAt(now);
  const [first, last] = [dayAt(now + latestZone - longestAway), dayAt(now + earliestZone)];
  if (named > last) return last;
  return named < first ? first : named;
}
