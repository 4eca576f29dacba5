import { appDatabaseProvider, collectionChangeCounter } from "../../core/db/appDatabaseProvider";
import { StartupTrace } from "../../core/StartupTrace";
import { loaded } from "../../core/state/loaded";
import { todayProvider } from "../../core/state/todayProvider";
import { countReviewsPerDay, loadCurrentStreak } from "./reviewDays";

export interface HomeStats {
  /** Of the last seven days, today's last. */
  readonly weeklyReviewCounts: readonly number[];
  readonly streakDays: number;
}

export const homeStatsProvider = loaded((get): Promise<HomeStats> => {
  get(collectionChangeCounter);
  const database = get(appDatabaseProvider);
  const today = get(todayProvider);
  return StartupTrace.measure(
    "home.stats",
    async () => {
      const [weeklyReviewCounts, streakDays] = await Promise.all([
        countReviewsPerDay(database, { today, count: 7 }),
        loadCurrentStreak(database, today),
      ]);
      return { weeklyReviewCounts, streakDays };
    },
    { detail: "首页轻量统计（连续打卡 + 最近 7 天复习量）", once: true },
  );
});
