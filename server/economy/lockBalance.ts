import type { Transaction } from "kysely";
import {
  type EconomyPools,
  type GemPools,
  poolsOfNewDay,
  withGemsRefunded,
} from "../../src/core/net/contract/EconomyPools";
import { levelOfXp } from "../../src/core/net/contract/economyLevels";
import type { AccountId } from "../core/Api";
import { daysBefore, earliestDayAt, type LearnerDay, learnerDay } from "./learnerDay";
import type { EconomyTables } from "./tables";

/** The balance of an account, and the day to which its daily pools belong. */
export interface Balance extends EconomyPools {
  readonly accountId: AccountId;
  readonly day: LearnerDay;
}

export type EconomyTransaction = Transaction<EconomyTables>;

interface Opening {
  readonly accountId: AccountId;
  /** The learner's date, as sent in the request. */
  readonly date?: string;
  readonly now: number;
}

/** The columns of the tables, with the names that the code uses. */
export const gemColumns = [
  "base_gems as dailyBaseGems",
  "extra_gems as dailyExtraGems",
  "permanent_gems as permanentGems",
] as const;

export const gemValues = ({ dailyBaseGems, dailyExtraGems, permanentGems }: GemPools) => ({
  base_gems: dailyBaseGems,
  extra_gems: dailyExtraGems,
  permanent_gems: permanentGems,
});

const columns = [
  "account_id as accountId",
  "day",
  "xp as userXp",
  "base_energy as dailyBaseEnergy",
  "extra_energy as dailyExtraEnergy",
  ...gemColumns,
] as const;

const valuesOf = ({ accountId, day, userXp, dailyBaseEnergy, dailyExtraEnergy, ...gems }: Balance) => ({
  account_id: accountId,
  day,
  xp: userXp,
  base_energy: dailyBaseEnergy,
  extra_energy: dailyExtraEnergy,
  ...gemValues(gems),
});

/**
 * Reads a learner's balance for the day, and releases expired reservations. A row lock until the end of the
 * transaction prevents two phones from spending the same gems.
 */
export async function lockBalance(
  transaction: EconomyTransaction,
  { accountId, date, now }: Opening,
): Promise<Balance> {
  // Of the days that are over in all time zones, only the last one is accepted. Otherwise, the gems of a
  // whole month could be spent one day after the other.
  const earliest = earliestDayAt(now);
  const lastFinishedDay = daysBefore(earliest, 1);
  let day = learnerDay(date, now);
  if (day < lastFinishedDay) day = lastFinishedDay;
  const pools = { userXp: 0, permanentGems: 0, ...poolsOfNewDay(levelOfXp(0)) };
  await transaction
    .insertInto("economy")
    // A day that was over before the account existed has no pools.
    .values(valuesOf({ accountId, day: day === lastFinishedDay ? earliest : day, ...pools }))
    .onConflict((conflict) => conflict.doNothing())
    .execute();
  const storedBalance = await transaction
    .selectFrom("economy")
    .select(columns)
    .where("account_id", "=", accountId)
    .forUpdate()
    .executeTakeFirstOrThrow();
  const expiredReservations = await transaction
    .deleteFrom("economy_payments")
    .where("account_id", "=", accountId)
    .where("held_until", "<", new Date(now))
    .returning(["day", ...gemColumns])
    .execute();
  const refundExpired = async (stored: Balance) => {
    const balance = expiredReservations.reduce(withRefund, stored);
    // Stored at once, because some callers only read the balance, and the payments are deleted already.
    if (expiredReservations.length > 0) await saveBalance(transaction, balance);
    return balance;
  };
  // A stored day that has not begun anywhere comes from a clock that was ahead. It is replaced. Otherwise,
  // the pools would not be refilled until then.
  if (day <= storedBalance.day && learnerDay(storedBalance.day, now) === storedBalance.day)
    return refundExpired(storedBalance);
  // No request is repeated after such a long time.
  for (const table of ["economy_requests", "economy_reports", "economy_payments"] as const) {
    await transaction
      .deleteFrom(table)
      .where("account_id", "=", accountId)
      .where("day", "<", daysBefore(day, 70))
      .execute();
  }
  return refundExpired({ ...storedBalance, day, ...poolsOfNewDay(levelOfXp(storedBalance.userXp)) });
}

/** Returns the gems of a payment to the pools that they came from. */
export const withRefund = (balance: Balance, payment: GemPools & Pick<Balance, "day">): Balance =>
  withGemsRefunded(balance, payment, payment.day === balance.day);

export const saveBalance = (transaction: EconomyTransaction, balance: Balance) =>
  transaction
    .updateTable("economy")
    .set(valuesOf(balance))
    .where("account_id", "=", balance.accountId)
    .execute();
