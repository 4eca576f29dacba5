import type { CollectionReader } from "../../core/db/engine/AppDatabase";
import { addDays, type Day, startOfDay } from "../../core/text/days";

/** Of each of the last days, today's last, what `find` gives for the condition on its rows of the review log. */
async function askPerDay(
  reader: CollectionReader,
  { today, count }: { today: Day; count: number },
  find: (reviews: string) => string,
): Promise<number[]> {
  // Ids are times, so each day is one range of them. SQL would have to turn every id of the log into a day.
  const ranges = Array.from({ length: count }, (_, index) => {
    const day = addDays(today, index + 1 - count);
    return [startOfDay(day), startOfDay(addDays(day, 1))];
  });
  const reviews = `FROM revlog WHERE id >= json_extract(day.value, '$[0]') AND id < json_extract(day.value, '$[1]')`;
  const rows = await reader.runSelect<{ found: number }>(
    `SELECT ${find(reviews)} AS found FROM json_each(?) AS day ORDER BY day.key`,
    [JSON.stringify(ranges)],
  );
  return rows.map((row) => row.found);
}

/** How many reviews there were on each of the last days, today's last. */
export function countReviewsPerDay(
  reader: CollectionReader,
  days: { today: Day; count: number },
): Promise<number[]> {
  return askPerDay(reader, days, (reviews) => `(SELECT count(*) ${reviews})`);
}

/** Days in a row with reviews. Today counts once it has some, and does not end the streak before. */
export async function loadCurrentStreak(reader: CollectionReader, today: Day): Promise<number> {
  let streak = 0;
  for (let last = today, count = 64; ; last = addDays(last, -count), count *= 2) {
    // One review is enough: counting them all would read the whole log at every start.
    const days = await askPerDay(reader, { today: last, count }, (reviews) => `EXISTS (SELECT 1 ${reviews})`);
    const latestFirst = days.reverse();
    if (last === today && latestFirst[0] === 0) latestFirst.shift();
    const gap = latestFirst.indexOf(0);
    if (gap >= 0) return streak + gap;
    streak += latestFirst.length;
  }
}
