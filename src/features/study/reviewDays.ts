import type { CollectionReader } from "../../core/db/AppDatabase";
import { addDays, type Day, dayOf, startOfDay } from "../../core/text/days";

/** How many reviews there were on each of the last days up to `endDay`, oldest first. */
export async function countReviewsPerDay(
  reader: CollectionReader,
  { endDay, count }: { endDay: Day; count: number },
): Promise<number[]> {
  // Ids are times, so each day is one range of them. SQL would have to turn every id of the log into a day.
  const ranges = Array.from({ length: count }, (_, index) => {
    const day = addDays(endDay, index + 1 - count);
    return [startOfDay(day), startOfDay(addDays(day, 1))];
  });
  const rows = await reader.runSelect<{ reviews: number }>(
    `SELECT (
       SELECT count(*) FROM revlog
       WHERE id >= json_extract(day.value, '$[0]') AND id < json_extract(day.value, '$[1]')
     ) AS reviews FROM json_each(?) AS day ORDER BY day.key`,
    [JSON.stringify(ranges)],
  );
  return rows.map((row) => row.reviews);
}

export function loadWeeklyReviewCounts(reader: CollectionReader, now: number): Promise<number[]> {
  return countReviewsPerDay(reader, { endDay: dayOf(now), count: 7 });
}

/** Days in a row with reviews. Today only counts once it has some, and does not end the streak before. */
export async function loadCurrentStreak(reader: CollectionReader, now: number): Promise<number> {
  const today = dayOf(now);
  let streak = 0;
  for (let endDay = today, count = 64; ; endDay = addDays(endDay, -count), count *= 2) {
    const latestFirst = (await countReviewsPerDay(reader, { endDay, count })).reverse();
    if (endDay === today && latestFirst[0] === 0) latestFirst.shift();
    const gap = latestFirst.indexOf(0);
    if (gap >= 0) return streak + gap;
    streak += latestFirst.length;
  }
}
