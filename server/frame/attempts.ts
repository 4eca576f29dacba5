import { type ColumnType, sql } from "kysely";
import type { Database } from "../database/openDatabase";
import { isOnePerson, whoAsks } from "../turns/whoAsks";

const hour = 3600_000;
const day = 24 * hour;

/** Made by the steps of `account`. */
export interface AttemptTables {
  /** How often something was tried of late, by name or by address. */
  attempts: { subject: string; count: number; last_at: ColumnType<Date, Date | string, Date | string> };
}

interface Attempt {
  database: Database<AttemptTables>;
  now: number;
  /** What is counted: `login anna`. */
  subject: string;
  /** After so long without another attempt, the count begins anew: at the latest once its row may be gone. */
  forgetAfterMs?: number;
  /** For what comes in parts. With 0, it only tells how many there are. */
  amount?: number;
}

/**
 * Counts one more attempt and tells how many there are now. Counting comes before the work, or many attempts at once would all see
 * a low number.
 */
export async function countAttempt({ database, now, subject, forgetAfterMs = day, amount = 1 }: Attempt) {
  const { count } = await database
    .insertInto("attempts")
    .values({ subject, count: amount, last_at: new Date(now) })
    .onConflict((conflict) =>
      conflict.column("subject").doUpdateSet({
        count: sql`CASE WHEN attempts.last_at < ${new Date(now - forgetAfterMs)} THEN ${amount}::int ELSE attempts.count + ${amount}::int END`,
        last_at: new Date(now),
      }),
    )
    .returning("count")
    .executeTakeFirstOrThrow();
  return count;
}

/** For a count that begins anew with each hour, however steadily it grows. */
export const inThisHour = (subject: string, now: number) => `${subject} in hour ${Math.floor(now / hour)}`;

/** How often something may be done in an hour, or in a `day` where it takes room on the disk. */
interface Limit {
  /** Of an account. */
  caller?: number;
  /** Of all accounts of a network together: a stranger can have hundreds, and a whole school may sit behind one address. */
  network?: number;
  each?: "hour" | "day";
}

/** Counts it for whoever asks, before the work begins, and says whether it was too much. */
export async function isTooOften(
  what: string,
  { most, now, ...counting }: Pick<Attempt, "database" | "now" | "amount"> & { most: Limit },
): Promise<boolean> {
  const who = whoAsks();
  const limits = [
    [`${what} by ${who.caller}`, isOnePerson(who) ? most.caller : undefined],
    [`${what} from ${who.network}`, most.network],
  ] as const;
  for (const [counted, limit] of limits) {
    if (limit === undefined) continue;
    const subject =
      most.each === "day" ? `${counted} on day ${Math.floor(now / day)}` : inThisHour(counted, now);
    if ((await countAttempt({ ...counting, now, subject })) > limit) return true;
  }
  return false;
}
