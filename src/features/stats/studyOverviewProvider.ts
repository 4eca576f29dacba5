import { appDatabaseProvider, collectionChangeCounter } from "../../core/db/appDatabaseProvider";
import type { AppDatabase } from "../../core/db/engine/AppDatabase";
import { loaded } from "../../core/state/loaded";
import { todayProvider } from "../../core/state/todayProvider";
import {
  addDays,
  addMonths,
  type Day,
  daysBetween,
  daysInMonth,
  startOfMonth,
  weekdayOf,
} from "../../core/text/days";
import { countReviewsPerDay, homeStatsJob } from "./reviewDays";
import { type StatsRange, StatsRangeNotifier } from "./StatsRangeNotifier";

/** Figures that load fast, however long the review log is. */
export interface StudyOverview {
  /** The day and the range of these figures. The charts use them until newer figures are loaded. */
  readonly today: Day;
  readonly months: StatsRange;
  /** Reviews per day, for as many days as the longest chart shows. The last one is today. */
  readonly dailyReviewCounts: readonly number[];
  readonly streakDays: number;
  /** Days with reviews among the last 60. */
  readonly activeDays: number;
  readonly totalCardsCount: number;
  readonly hasReviews: boolean;
}

export const activeDaysWindow = 60;

/** The length of the line chart in days. Each of its months counts as long as the current one. */
export const lineDays = (months: number, today: Day) => daysInMonth(today) * months;

/** The heatmap starts on the Monday of the week in which its first month begins. */
export function heatmapStart(months: number, today: Day): Day {
  const first = addMonths(startOfMonth(today), 1 - months);
  return addDays(first, -weekdayOf(first));
}

async function loadOverview(
  database: AppDatabase,
  { months, today }: { months: StatsRange; today: Day },
): Promise<StudyOverview> {
  const count = Math.max(
    lineDays(months, today),
    daysBetween(heatmapStart(months, today), today) + 1,
    activeDaysWindow,
  );
  const [dailyReviewCounts, { streakDays }, [cards]] = await Promise.all([
    countReviewsPerDay(database, { today, count }),
    database.runJob(homeStatsJob, { today }),
    database.runSelect<{ total: number; hasReviews: number }>(
      "SELECT (SELECT count(*) FROM cards) AS total, EXISTS (SELECT 1 FROM revlog) AS hasReviews",
    ),
  ]);
  return {
    today,
    months,
    dailyReviewCounts,
    streakDays,
    activeDays: dailyReviewCounts.slice(-activeDaysWindow).filter((count) => count > 0).length,
    totalCardsCount: cards!.total,
    hasReviews: cards!.hasReviews === 1,
  };
}

export const studyOverviewProvider = loaded((get) => {
  get(collectionChangeCounter);
  return loadOverview(get(appDatabaseProvider), {
    months: get(StatsRangeNotifier),
    today: get(todayProvider),
  });
});
