import type { JobContext } from "../../core/db/engine/DatabaseServer";
import { pauses } from "../../core/db/engine/pauses";
import type { SqliteConnection } from "../../core/db/engine/SqliteConnection";

/** A phone goes through so many in the time of a frame. */
const reviewsInSlice = 5000;

/**
 * Goes through the review log, one slice of ids after the other. Study and lists get their turn in between: ten years
 * of reviews take a phone a second or more.
 */
export async function readReviewLog(
  { read, signal }: JobContext<never>,
  since: number,
  action: (connection: SqliteConnection, slice: [from: number, to: number]) => void,
): Promise<void> {
  const pause = pauses(signal, { everyMs: 16 });
  let from: number | undefined = since;
  while (from !== undefined) {
    const start: number = from;
    from = await read((connection) => {
      const [next] = connection.rows<{ id: number }>(
        `SELECT id FROM revlog WHERE id > ? ORDER BY id LIMIT 1 OFFSET ${reviewsInSlice}`,
        [start],
      );
      action(connection, [start, next?.id ?? Number.MAX_SAFE_INTEGER]);
      return next?.id;
    });
    await pause();
  }
}
