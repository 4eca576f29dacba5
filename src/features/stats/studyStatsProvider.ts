import { appDatabaseProvider, collectionChangeCounter } from "../../core/db/appDatabaseProvider";
import { loaded } from "../../core/state/loaded";
import { todayProvider } from "../../core/state/todayProvider";
import { addMonths, type Day, daysBetween, startOfDay } from "../../core/text/days";
import { StatsRangeNotifier } from "./StatsRangeNotifier";
import { countReviews, type ReviewsToCount } from "./statsJobs";

function reviewsOfMonths(months: number, today: Day): ReviewsToCount {
  const first = addMonths(today, -months);
  const days = daysBetween(first, today) + 1;
  return { since: startOfDay(first), binDays: days <= 30 ? 1 : days <= 90 ? 2 : days <= 180 ? 5 : 10 };
}

export const studyStatsProvider = loaded((get, signal) => {
  get(collectionChangeCounter);
  const reviews = reviewsOfMonths(get(StatsRangeNotifier), get(todayProvider));
  return get(appDatabaseProvider).runJob(countReviews, reviews, { signal });
});
