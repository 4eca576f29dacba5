import { type ColumnType, sql } from "kysely";
import type { Database } from "../database/openDatabase";
import { currentCaller, isOnePerson } from "../queue/currentCaller";

const hour = 3600_000;
const day = 24 * hour;

/** The migrations of the feature `account` create the table. */
export interface AttemptTables {
  /** The counters of all rate limits. */
  attempts: { subject: string; count: number; last_at: ColumnType<Date, Date | string, Date | string> };
}

interface Attempt {
  database: Database<AttemptTables>;
  now: number;
  /** The key of the counter, such as `login "anna"`. */
  subject: string;
  /** The counter restarts after this time without an attempt. At most a day: then its row is deleted. */
  resetAfterMs?: number;
  /** How much to add, for work of different sizes. 0 only reads the counter. */
  amount?: number;
}

/** Adds to a counter and returns its value. Call it before the work, or parallel requests see a low value. */
export async function countAttempt({ database, now, subject, resetAfterMs = day, amount = 1 }: Attempt) {
  const { count } = await database
    .insertInto("attempts")
    .values({ subject, count: amount, last_at: new Date(now) })
    .onConflict((conflict) =>
      conflict.column("subject").doUpdateSet({
        count: sql`CASE WHEN attempts.last_at < ${new Date(now - resetAfterMs)} THEN ${amount}::int ELSE attempts.count + ${amount}::int END`,
        last_at: new Date(now),
      }),
    )
    .returning("count")
    .executeTakeFirstOrThrow();
  return count;
}

/** The key of a counter that restarts every hour (fixed window), also if the attempts never pause. */
export const hourWindowKey = (subject: string, now: number) => `${subject} in hour ${Math.floor(now / hour)}`;

/** The maximum per hour, or per `day` for what takes up disk space. */
interface RateLimit {
  /** For one account. */
  caller?: number;
  /** For all accounts of a network. An attacker can create hundreds, but a school may share one address. */
  network?: number;
  per?: "hour" | "day";
}

/**
 * Rate limit. Counts the request and returns whether its caller or network is over the limit. Call it before
 * the work, or parallel requests all pass.
 */
export async function exceedsRateLimit(
  what: string,
  { limit, now, ...counting }: Pick<Attempt, "database" | "now" | "amount"> & { limit: RateLimit },
): Promise<boolean> {
  const key = currentCaller();
  const limits = [
    [`${what} by ${key.caller}`, isOnePerson(key) ? limit.caller : undefined],
    [`${what} from ${key.network}`, limit.network],
  ] as const;
  for (const [counter, max] of limits) {
    if (max === undefined) continue;
    const subject =
      limit.per === "day" ? `${counter} on day ${Math.floor(now / day)}` : hourWindowKey(counter, now);
    if ((await countAttempt({ ...counting, now, subject })) > max) return true;
  }
  return false;
}
