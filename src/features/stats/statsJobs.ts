import type { JobKey } from "../../core/db/engine/AppDatabase";
import { type DatabaseJob, databaseJob } from "../../core/db/engine/DatabaseServer";
import { readReviewLog } from "./readReviewLog";
import { homeStatsJob, loadHomeStats } from "./reviewDays";
import { ReviewCounter, type StudyStats } from "./StudyStats";

const hourMs = 3_600_000;

export interface ReviewsToCount {
  since: number;
  /** How many days of interval each point of the forgetting curve covers. */
  binDays: number;
}

/** Totals of all reviews, including those of deleted cards. */
export interface StudyTotals {
  /** The share of the ratings Good and Easy. `undefined` without reviews. */
  readonly goodAnswerRate?: number;
  readonly totalStudyHours: number;
}

export const countReviews: JobKey<ReviewsToCount, StudyStats> = { name: "countReviews" };
export const sumReviews: JobKey<undefined, StudyTotals> = { name: "sumReviews" };

/** Jobs that read the review log. */
export const statsJobs: Readonly<Record<string, DatabaseJob>> = {
  ...databaseJob(homeStatsJob, ({ today }, { read }) =>
    read((connection) => loadHomeStats(connection, today)),
  ),

  ...databaseJob(countReviews, async ({ since, binDays }, context) => {
    const counter = new ReviewCounter(binDays);
    await readReviewLog(context, since, (connection, slice) => {
      connection.eachNumbers(
        "SELECT id, ease, type, time, last_ivl FROM revlog WHERE id >= ? AND id < ? ORDER BY id",
        slice,
        ([id = 0, ease = 0, type = 0, time = 0, lastIvl = 0]) =>
          counter.add({ id, ease, type, time, lastIvl }),
      );
    });
    return counter.result();
  }),

  ...databaseJob(sumReviews, async (_, context) => {
    const all = { count: 0, good: 0, time: 0 };
    await readReviewLog(context, 0, (connection, slice) => {
      const [sums] = connection.rows<typeof all>(
        `SELECT count(*) AS count, count(*) FILTER (WHERE ease >= 3) AS good, total(time) AS time
         FROM revlog WHERE id >= ? AND id < ?`,
        slice,
      ) as [typeof all];
      all.count += sums.count;
      all.good += sums.good;
      all.time += sums.time;
    });
    return {
      goodAnswerRate: all.count > 0 ? all.good / all.count : undefined,
      totalStudyHours: all.time / hourMs,
    };
  }),
};
