/**
 * Local calendar days. Steps are made by date, not by 24 hours: when the clocks change, a day has 23 or 25
 * hours, and would be skipped or counted twice.
 */

/** A local calendar day, such as "2026-03-09". As texts, days sort and compare correctly. */
export type Day = string & { readonly day: true };

export interface DayNumbers {
  readonly year: number;
  /** 1 to 12. */
  readonly month: number;
  readonly date: number;
}

export function dayOf(epochMs: number): Day {
  const date = new Date(epochMs);
  return dayFrom({ year: date.getFullYear(), month: date.getMonth() + 1, date: date.getDate() });
}

function dayFrom({ year, month, date }: DayNumbers): Day {
  const pad = (value: number, length: number) => String(value).padStart(length, "0");
  return `${pad(year, 4)}-${pad(month, 2)}-${pad(date, 2)}` as Day;
}

export function dayNumbers(day: Day): DayNumbers {
  const [year = 0, month = 1, date = 1] = day.split("-").map(Number);
  return { year, month, date };
}

export function addDays(day: Day, count: number): Day {
  const { year, month, date } = dayNumbers(day);
  return dayOf(new Date(year, month - 1, date + count, 12).getTime());
}

/** The same time of day, `count` days later. If the clocks skip that time, the result is an hour later. */
export function laterByDays(epochMs: number, count: number): number {
  const date = new Date(epochMs);
  return date.setDate(date.getDate() + count);
}

/** If the month lacks that date, the result is in the next month: a month before 31 March is 3 March. */
export function addMonths(day: Day, count: number): Day {
  const { year, month, date } = dayNumbers(day);
  return dayOf(new Date(year, month - 1 + count, date, 12).getTime());
}

/** The number of days between two days. Negative if `to` is earlier. */
export function daysBetween(from: Day, to: Day): number {
  return (Date.parse(to) - Date.parse(from)) / 86_400_000;
}

export function startOfMonth(day: Day): Day {
  return dayFrom({ ...dayNumbers(day), date: 1 });
}

export function daysInMonth(day: Day): number {
  const first = startOfMonth(day);
  return daysBetween(first, addMonths(first, 1));
}

/** The first moment of the day, in epoch milliseconds. */
export function startOfDay(day: Day): number {
  const { year, month, date } = dayNumbers(day);
  return new Date(year, month - 1, date).getTime();
}

/** 0 for Monday to 6 for Sunday. */
export function weekdayOf(day: Day): number {
  return (new Date(`${day}T00:00:00Z`).getUTCDay() + 6) % 7;
}

/**
 * A study day ends at 4:00, so that an evening of study is not split at midnight: cards would be due again
 * too soon. Daily limits, the streak and statistics use calendar days.
 */
export const nightMs = 4 * 3_600_000;

export const studyDayOf = (epochMs: number): Day => dayOf(epochMs - nightMs);

/**
 * The end of the study day of `now`, or of the one `daysLater`. In epoch seconds, like the due time of cards.
 */
export const endOfStudyDay = (now: number, daysLater = 0): number =>
  (startOfDay(addDays(studyDayOf(now), daysLater + 1)) + nightMs) / 1000;
