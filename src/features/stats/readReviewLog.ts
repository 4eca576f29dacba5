import { createYieldPoint } from "../../core/db/engine/createYieldPoint";
import type { JobContext } from "../../core/db/engine/DatabaseServer";
import type { SqliteConnection } from "../../core/db/engine/SqliteConnection";

const sliceMs = 30 * 86_400_000;

/**
 * Reads the review log a month at a time, and lets other requests run in between. Ten years of reviews take a
 * phone a second or more.
 */
export async function readReviewLog(
  { read, signal }: JobContext<never>,
  since: number,
  action: (connection: SqliteConnection, slice: [from: number, to: number]) => void,
): Promise<void> {
  const pause = createYieldPoint(signal, { everyMs: 40 });
  let next: number | undefined = since;
  while (next !== undefined) {
    const start: number = next;
    next = await read((connection) => {
      const from = firstReview(connection, start);
      if (from === undefined) return undefined;
      action(connection, [from, from + sliceMs]);
      return from + sliceMs;
    });
    await pause();
  }
}

/** Finds the next review, so that times without study are skipped. */
function firstReview(connection: SqliteConnection, since: number): number | undefined {
  const [first] = connection.rows<{ id: number | null }>("SELECT min(id) AS id FROM revlog WHERE id >= ?", [
    since,
  ]);
  return first?.id ?? undefined;
}
