import type { Transaction } from "kysely";
import {
  type EconomyPools,
  type GemPools,
  poolsOfNewDay,
  withGemsBack,
} from "../../src/core/net/contract/EconomyPools";
import { levelOfXp } from "../../src/core/net/contract/economyLevels";
import type { AccountId } from "../frame/Api";
import { daysBefore, earliestDayAt, type LearnerDay, learnerDay } from "./learnerDay";
import type { EconomyTables } from "./tables";

/** What somebody has, and the day whose pools these are. */
export interface Account extends EconomyPools {
  readonly accountId: AccountId;
  readonly day: LearnerDay;
}

export type Changing = Transaction<EconomyTables>;

interface Opening {
  readonly accountId: AccountId;
  /** The learner's day, as the request tells it. */
  readonly date?: string;
  readonly now: number;
}

/** As the tables call them. */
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

const valuesOf = ({ accountId, day, userXp, dailyBaseEnergy, dailyExtraEnergy, ...gems }: Account) => ({
  account_id: accountId,
  day,
  xp: userXp,
  base_energy: dailyBaseEnergy,
  extra_energy: dailyExtraEnergy,
  ...gemValues(gems),
});

/** What somebody has on their day, held until the transaction ends: two phones take turns. */
export async function openAccount(changing: Changing, { accountId, date, now }: Opening): Promise<Account> {
  // Of days that are over everywhere only one is left, or a month of them could be spent one after the other.
  const earliest = earliestDayAt(now);
  const over = daysBefore(earliest, 1);
  let day = learnerDay(date, now);
  if (day < over) day = over;
  const pools = { userXp: 0, permanentGems: 0, ...poolsOfNewDay(levelOfXp(0)) };
  await changing
    .insertInto("economy")
    // A day that is over was so before the account was there.
    .values(valuesOf({ accountId, day: day === over ? earliest : day, ...pools }))
    .onConflict((conflict) => conflict.doNothing())
    .execute();
  const stored = await changing
    .selectFrom("economy")
    .select(columns)
    .where("account_id", "=", accountId)
    .forUpdate()
    .executeTakeFirstOrThrow();
  const unused = await changing
    .deleteFrom("economy_payments")
    .where("account_id", "=", accountId)
    .where("held_until", "<", new Date(now))
    .returning(["day", ...gemColumns])
    .execute();
  const withUnused = async (before: Account) => {
    const account = unused.reduce(withPaymentBack, before);
    // Whoever only looks stores nothing, and the payments are gone.
    if (unused.length > 0) await saveAccount(changing, account);
    return account;
  };
  // A day that is nowhere yet comes from a clock that was ahead. Nobody waits until it is there.
  if (day <= stored.day && learnerDay(stored.day, now) === stored.day) return withUnused(stored);
  // None of them comes again after so long.
  for (const table of ["economy_requests", "economy_reports", "economy_payments"] as const) {
    await changing
      .deleteFrom(table)
      .where("account_id", "=", accountId)
      .where("day", "<", daysBefore(day, 70))
      .execute();
  }
  return withUnused({ ...stored, day, ...poolsOfNewDay(levelOfXp(stored.userXp)) });
}

/** What a payment took, back where it came from. */
export const withPaymentBack = (account: Account, payment: GemPools & Pick<Account, "day">): Account =>
  withGemsBack(account, payment, payment.day === account.day);

export const saveAccount = (changing: Changing, account: Account) =>
  changing
    .updateTable("economy")
    .set(valuesOf(account))
    .where("account_id", "=", account.accountId)
    .execute();
