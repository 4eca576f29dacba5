import { appDatabaseProvider, collectionChangeCounter } from "../../core/db/appDatabaseProvider";
import { loaded } from "../../core/state/loaded";
import { todayProvider } from "../../core/state/todayProvider";
import { addMonths, type Day, daysBetween, startOfDay } from "../../core/text/days";
import { type StatsRange, StatsRangeNotifier } from "./StatsRangeNotifier";
import type { StudyStats } from "./StudyStats";
import { countReviews, type ReviewsToCount } from "./statsJobs";

function reviewsOfMonths(months: number, today: Day): ReviewsToCount {
  const first = addMonths(today, -months);
  const days = daysBetween(first, today) + 1;
  return { since: startOfDay(first), binDays: days <= 30 ? 1 : days <= 90 ? 2 : days <= 180 ? 5 : 10 };
}

export interface RangeStats extends StudyStats {
  readonly months: StatsRange;
}

export const studyStatsProvider = loaded(async (get, signal): Promise<RangeStats> => {
  get(collectionChangeCounter);
  const months = get(StatsRangeNotifier);
  const reviews = reviewsOfMonths(months, get(todayProvider));
  return { months, ...(await get(appDatabaseProvider).runJob(countReviews, reviews, { signal })) };
});
