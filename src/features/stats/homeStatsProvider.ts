import { appDatabaseProvider, collectionChangeCounter } from "../../core/db/appDatabaseProvider";
import { StartupTrace } from "../../core/StartupTrace";
import { loaded } from "../../core/state/loaded";
import { todayProvider } from "../../core/state/todayProvider";
import { homeStatsJob } from "./reviewDays";

export const homeStatsProvider = loaded((get) => {
  get(collectionChangeCounter);
  const database = get(appDatabaseProvider);
  const today = get(todayProvider);
  return StartupTrace.measure("home.stats", () => database.runJob(homeStatsJob, { today }), {
    detail: "首页轻量统计（连续打卡 + 最近 7 天复习量）",
    once: true,
  });
});
