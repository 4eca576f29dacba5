import type { CollectionReader } from "../../core/db/AppDatabase";
import { addDays, type Day, startOfDay } from "../../core/text/days";

/** How many reviews there were on each of the last days, today's last. */
export async function countReviewsPerDay(
  reader: CollectionReader,
  { today, count }: { today: Day; count: number },
): Promise<number[]> {
  // Ids are times, so each day is one range of them. SQL would have to turn every id of the log into a day.
  const ranges = Array.from({ length: count }, (_, index) => {
    const day = addDays(today, index + 1 - count);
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

/** Days in a row with reviews. Today counts once it has some, and does not end the streak before. */
export async function loadCurrentStreak(reader: CollectionReader, today: Day): Promise<number> {
  let streak = 0;
  for (let last = today, count = 64; ; last = addDays(last, -count), count *= 2) {
    const latestFirst = (await countReviewsPerDay(reader, { today: last, count })).reverse();
    if (last === today && latestFirst[0] === 0) latestFirst.shift();
    const gap = latestFirst.indexOf(0);
    if (gap >= 0) return streak + gap;
    streak += latestFirst.length;
  }
}
