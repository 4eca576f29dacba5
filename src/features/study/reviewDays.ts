import type { CollectionReader } from "../../core/db/AppDatabase";
import { addDays, type Day, dayOf, startOfDay } from "../../core/text/days";

/**
 * Reviews by local calendar day. The days are cut here and not in SQL: so each is one range of the review log's ids,
 * which are times, and a year of reviews need not be read to learn how many there were today.
 */
export async function countReviewsPerDay(
  reader: CollectionReader,
  { endDay, count }: { endDay: Day; count: number },
): Promise<number[]> {
  const starts = Array.from({ length: count + 1 }, (_, index) =>
    startOfDay(addDays(endDay, index + 1 - count)),
  );
  const rows = await reader.runSelect<{ reviews: number }>(
    `SELECT (SELECT count(*) FROM revlog WHERE id >= day.value AND id < json_extract(?1, '$[' || (day.key + 1) || ']'))
       AS reviews
     FROM json_each(?1) AS day ORDER BY day.key LIMIT ?2`,
    [JSON.stringify(starts), count],
  );
  return rows.map((row) => row.reviews);
}
