import { addDays, type Day, dayNumbers, daysBetween } from "../../../core/text/days";
import { heatmapStart, type StudyOverview } from "../studyOverviewProvider";

export interface HeatmapCell {
  readonly day: Day;
  readonly count: number;
  /** The first week is 0. */
  readonly week: number;
  /** From 0 for Monday to 6 for Sunday. */
  readonly weekday: number;
  /** Why a day has no reviews: it is before the learner's first one, it was missed, or it is today. */
  readonly emptiness: "noReviews" | "missed" | "notYet";
}

/** Returns every day from the first week until today. */
export function heatmapCells({ months, today, dailyReviewCounts }: StudyOverview): HeatmapCell[] {
  const start = heatmapStart(months, today);
  const counts = dailyReviewCounts.slice(-daysBetween(start, today) - 1);
  const firstStudied = counts.findIndex((count) => count > 0);
  return counts.map((count, index) => {
    const day = addDays(start, index);
    const hasBegun = firstStudied >= 0 && index > firstStudied;
    return {
      day,
      count,
      week: Math.floor(index / 7),
      weekday: index % 7,
      emptiness: day === today ? "notYet" : hasBegun ? "missed" : "noReviews",
    };
  });
}

/** Labels the weeks in which a month begins. */
export function monthLabels(cells: readonly HeatmapCell[]): { week: number; month: number }[] {
  return cells.flatMap(({ day, week }) => {
    const { month, date } = dayNumbers(day);
    return date === 1 ? [{ week, month }] : [];
  });
}

const levels = [
  { above: 50, fillOpacity: 1 },
  { above: 30, fillOpacity: 0.75 },
  { above: 10, fillOpacity: 0.5 },
  { above: 0, fillOpacity: 0.3 },
];

export function heatLevelColor(count: number): { fill: string; fillOpacity: number } {
  const level = levels.find(({ above }) => count > above);
  return level
    ? { fill: "var(--brand)", fillOpacity: level.fillOpacity }
    : { fill: "var(--line)", fillOpacity: 0.5 };
}
