import type { StudyStats } from "./StudyStats";

/** Shown instead of a figure without data. */
export const noFigure = "--";

export function inPercent(rate: number, decimals = 1): string {
  return `${(rate * 100).toFixed(decimals)}%`;
}

/** Converts study time below an hour to minutes. Returns `undefined` for longer times. */
export const minutesBelowAnHour = (hours: number) => (hours < 1 ? Math.ceil(hours * 60) : undefined);

/** The hour with the highest share of remembered cards, the earlier one of two. `undefined` without data. */
export function peakHour(hourlyRetention: StudyStats["hourlyRetention"]): number | undefined {
  const best = Math.max(0, ...hourlyRetention);
  return best > 0 ? hourlyRetention.indexOf(best) : undefined;
}

/** Such as "09:00-10:00". */
export function hourSpan(hour: number): string {
  const text = (value: number) => `${String(value).padStart(2, "0")}:00`;
  return `${text(hour)}-${text(hour + 1)}`;
}

/** Averages the ratings' times, however often each was given. Ratings without answers are left out. */
export function averageReactionSeconds(
  reactionTimeByEase: StudyStats["reactionTimeByEase"],
): number | undefined {
  const times = reactionTimeByEase.filter((time) => time > 0);
  if (times.length === 0) return undefined;
  return times.reduce((sum, time) => sum + time, 0) / times.length / 1000;
}

export const inSeconds = (milliseconds: number) => `${(milliseconds / 1000).toFixed(1)}s`;
