import { nightMs } from "../../src/core/text/days";

export interface DailyTime {
  readonly hour: number;
  readonly minute: number;
  /** Such as `Europe/Berlin`. */
  readonly timeZone: string;
}

const minuteMs = 60_000;
const dayMs = 24 * 60 * minuteMs;

/** The local time in a time zone, as if it were UTC. */
function wallClock(moment: number, timeZone: string): number {
  const parts = new Intl.DateTimeFormat("en", {
    timeZone,
    hourCycle: "h23",
    ...{
      year: "numeric",
      month: "numeric",
      day: "numeric",
      hour: "numeric",
      minute: "numeric",
      second: "numeric",
    },
  }).formatToParts(moment);
  const read = (type: Intl.DateTimeFormatPartTypes) =>
    Number(parts.find((part) => part.type === type)?.value);
  return Date.UTC(read("year"), read("month") - 1, read("day"), read("hour"), read("minute"), read("second"));
}

/** The next moment after `now` at which it is this time in the time zone. Later if the clocks skip it. */
export function nextReminder({ hour, minute, timeZone }: DailyTime, now: number): number {
  const localNow = wallClock(now, timeZone);
  const startOfToday = localNow - (((localNow % dayMs) + dayMs) % dayMs);
  for (const day of [0, 1, 2]) {
    const localTime = startOfToday + day * dayMs + (hour * 60 + minute) * minuteMs;
    // Twice, because the first result may be on the other side of a clock change.
    let moment = localTime;
    for (let round = 0; round < 2; round += 1) moment = localTime - (wallClock(moment, timeZone) - moment);
    if (moment > now) return moment;
  }
  return now + dayMs;
}

/** The study day at this moment in the time zone, or a later one. */
export function studyDayThere(moment: number, timeZone: string, daysLater = 0): string {
  const day = wallClock(moment, timeZone) - nightMs + daysLater * dayMs;
  return new Date(day).toISOString().slice(0, 10);
}
