/**
 * Local calendar days. They are stepped by date and never by 24 hours: when the clocks change, a day
 * has 23 or 25, and a step of 24 would skip one day or count it twice.
 */

/** A local calendar day as "2026-03-09"; such texts sort and compare as days do. */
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

/** The same time of day so many days later; where the clocks jump over it, as soon as there is a time again. */
export function laterByDays(epochMs: number, count: number): number {
  const date = new Date(epochMs);
  return date.setDate(date.getDate() + count);
}

/** A month without that date gives a day of the next one: a month before 31 March is 3 March. */
export function addMonths(day: Day, count: number): Day {
  const { year, month, date } = dayNumbers(day);
  return dayOf(new Date(year, month - 1 + count, date, 12).getTime());
}

/** How many nights lie between two days; less than 0 when `to` comes first. */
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

/** The day's first moment. */
export function startOfDay(day: Day): number {
  const { year, month, date } = dayNumbers(day);
  return new Date(year, month - 1, date).getTime();
}

/** 0 Monday to 6 Sunday. */
export function weekdayOf(day: Day): number {
  return (new Date(`${day}T00:00:00Z`).getUTCDay() + 6) % 7;
}

/**
 * Whoever studies around midnight means one evening, and remembers the less of it the sooner it comes back. So for the
 * schedule a day ends when nobody is awake, at four. Limits, streak and statistics keep to the calendar.
 */
export const nightMs = 4 * 3_600_000;

export const studyDayOf = (epochMs: number): Day => dayOf(epochMs - nightMs);

/** The first moment after the study day of `now`, or after one that is some days later; in epoch seconds, as cards are due. */
export const endOfStudyDay = (now: number, daysLater = 0): number =>
  (startOfDay(addDays(studyDayOf(now), daysLater + 1)) + nightMs) / 1000;
