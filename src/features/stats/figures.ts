import type { StudyStats } from "./StudyStats";

/** In place of a figure that nothing is known for. */
export const unknown = "--";

export function inPercent(rate: number, decimals = 1): string {
  return `${(rate * 100).toFixed(decimals)}%`;
}

/** Study time that hours would say nothing of. */
export const minutesBelowAnHour = (hours: number) => (hours < 1 ? Math.ceil(hours * 60) : undefined);

/** The hour in which most was remembered, the earlier of two; nothing as long as nothing was. */
export function peakHour(hourlyRetention: StudyStats["hourlyRetention"]): number | undefined {
  const best = Math.max(0, ...hourlyRetention);
  return best > 0 ? hourlyRetention.indexOf(best) : undefined;
}

/** "09:00-10:00" */
export function hourSpan(hour: number): string {
  const text = (value: number) => `${String(value).padStart(2, "0")}:00`;
  return `${text(hour)}-${text(hour + 1)}`;
}

/** Each rating counts alike, however often it was given; those never given don't. */
export function averageReactionSeconds(
  reactionTimeByEase: StudyStats["reactionTimeByEase"],
): number | undefined {
  const times = reactionTimeByEase.filter((time) => time > 0);
  if (times.length === 0) return undefined;
  return times.reduce((sum, time) => sum + time, 0) / times.length / 1000;
}

export const inSeconds = (milliseconds: number) => `${(milliseconds / 1000).toFixed(1)}s`;
