import { type ColumnType, sql } from "kysely";
import type { Database } from "../database/openDatabase";
import { whoAsks } from "../turns/whoAsks";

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
  /** After so long without another attempt, the count begins anew. */
  forgetAfterMs: number;
  /** For what comes in parts. With 0, it only tells how many there are. */
  amount?: number;
}

/**
 * Counts one more attempt and tells how many there are now. Counting comes before the work, or many attempts at once would all see
 * a low number.
 */
export async function countAttempt({ database, now, subject, forgetAfterMs, amount = 1 }: Attempt) {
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

/** Counts one more of what an account or an address may do only so often in an hour. */
export const countThisHour = ({ subject, ...attempt }: Omit<Attempt, "forgetAfterMs">): Promise<number> =>
  countAttempt({ ...attempt, subject: inThisHour(subject, attempt.now), forgetAfterMs: day });

/** The same for whoever asks, and for all of their network together. Says whether it was too much for either. */
export async function isTooOften(
  what: string,
  { most, ...counting }: Pick<Attempt, "database" | "now"> & { most: { caller: number; network: number } },
): Promise<boolean> {
  const { caller, network } = whoAsks();
  return (
    (await countThisHour({ ...counting, subject: `${what} by ${caller}` })) > most.caller ||
    (await countThisHour({ ...counting, subject: `${what} from ${network}` })) > most.network
  );
}

/** The same for a whole day: for what takes room on the disk. */
export const countToday = ({ subject, ...attempt }: Omit<Attempt, "forgetAfterMs">): Promise<number> =>
  countAttempt({
    ...attempt,
    subject: `${subject} on day ${Math.floor(attempt.now / day)}`,
    forgetAfterMs: 2 * day,
  });
