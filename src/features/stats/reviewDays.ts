import type { CollectionReader, JobKey } from "../../core/db/engine/AppDatabase";
import { addDays, type Day, startOfDay } from "../../core/text/days";

interface LastDays {
  today: Day;
  count: number;
}

/** Returns the boundaries of the last days. Ids of reviews are timestamps, so each day is a range of ids. */
function dayStarts({ today, count }: LastDays): number[] {
  return Array.from({ length: count + 1 }, (_, index) => startOfDay(addDays(today, index + 1 - count)));
}

/** Returns the number of reviews on each of the last days, and of today as the last one. */
export async function countReviewsPerDay(reader: CollectionReader, days: LastDays): Promise<number[]> {
  const starts = dayStarts(days);
  const ranges = starts.slice(1).map((end, index) => [starts[index], end]);
  const rows = await reader.runSelect<{ count: number }>(
    `SELECT (SELECT count(*) FROM revlog
       WHERE id >= json_extract(day.value, '$[0]') AND id < json_extract(day.value, '$[1]')) AS count
     FROM json_each(?) AS day ORDER BY day.key`,
    [JSON.stringify(ranges)],
  );
  return rows.map((row) => row.count);
}

/**
 * Returns whether each of the last days has reviews, with today first. Looks up one review per day instead of
 * counting all, since this runs at every start of the app.
 */
async function studiedDays(reader: CollectionReader, days: LastDays): Promise<boolean[]> {
  const starts = dayStarts(days);
  const rows = await reader.runSelect<{ latest: number | null }>(
    `SELECT (SELECT max(id) FROM revlog WHERE id < day.value) AS latest
     FROM json_each(?) AS day ORDER BY day.key`,
    [JSON.stringify(starts.slice(1))],
  );
  return rows.map(({ latest }, index) => latest !== null && latest >= starts[index]!).reverse();
}

/** Counts days in a row with reviews. Today does not count before its first one, nor end the streak. */
export async function loadCurrentStreak(reader: CollectionReader, today: Day): Promise<number> {
  let streak = 0;
  let last = today;
  for (let count = 64; ; count *= 2) {
    const days = await studiedDays(reader, { today: last, count });
    if (last === today && !days[0]) days.shift();
    const gap = days.indexOf(false);
    if (gap >= 0) return streak + gap;
    streak += days.length;
    last = addDays(last, -count);
  }
}

export interface HomeStats {
  /** Reviews per day for the last seven days. The last one is today. */
  readonly weeklyReviewCounts: readonly number[];
  readonly streakDays: number;
}

export const homeStatsJob: JobKey<{ today: Day }, HomeStats> = { name: "homeStats" };

export async function loadHomeStats(reader: CollectionReader, today: Day): Promise<HomeStats> {
  const weeklyReviewCounts = await countReviewsPerDay(reader, { today, count: 7 });
  return { weeklyReviewCounts, streakDays: await loadCurrentStreak(reader, today) };
}
