import type { Transaction } from "kysely";
import { economyLevels, levelOfXp } from "../../src/core/net/contract/economyLevels";
import type { AccountId } from "../frame/Api";
import { daysBefore, earliestDayAt, type LearnerDay, learnerDay } from "./learnerDay";
import type { EconomyTables } from "./tables";

export type Account = EconomyTables["economy"];
export type Changing = Transaction<EconomyTables>;

interface Opening {
  readonly accountId: AccountId;
  readonly day: LearnerDay;
  readonly now: number;
}

/** What somebody has on their day, held until the transaction ends: two phones take turns. */
export async function openAccount(
  changing: Changing,
  { accountId, day: named, now }: Opening,
): Promise<Account> {
  // Of days that are over everywhere only one is left, or a month of them could be spent one after the other.
  const earliest = earliestDayAt(now);
  const over = daysBefore(earliest, 1);
  const day = named < over ? over : named;
  const [first] = economyLevels;
  await changing
    .insertInto("economy")
    .values({
      account_id: accountId,
      xp: 0,
      // That one was over before the account was there.
      day: day === over ? earliest : day,
      base_energy: first!.energy,
      extra_energy: 0,
      base_gems: first!.gems,
      extra_gems: 0,
      permanent_gems: 0,
    })
    .onConflict((conflict) => conflict.doNothing())
    .execute();
  const stored = await changing
    .selectFrom("economy")
    .selectAll()
    .where("account_id", "=", accountId)
    .forUpdate()
    .executeTakeFirstOrThrow();
  const unused = await changing
    .deleteFrom("economy_payments")
    .where("account_id", "=", accountId)
    .where("held_until", "<", new Date(now))
    .returningAll()
    .execute();
  const withUnused = async (before: Account) => {
    const account = unused.reduce(withGemsBack, before);
    // Whoever only looks stores nothing, and the payments are gone.
    if (unused.length > 0) await saveAccount(changing, account);
    return account;
  };
  // A day that is nowhere yet comes from a clock that was ahead. Nobody waits until it is there.
  if (day <= stored.day && learnerDay(stored.day, now) === stored.day) return withUnused(stored);
  // Each studied card leaves a request. None of them comes again after so long.
  for (const table of ["economy_requests", "economy_payments"] as const) {
    await changing
      .deleteFrom(table)
      .where("account_id", "=", accountId)
      .where("day", "<", daysBefore(day, 70))
      .execute();
  }
  const { energy, gems } = levelOfXp(stored.xp);
  return withUnused({ ...stored, day, base_energy: energy, extra_energy: 0, base_gems: gems, extra_gems: 0 });
}

/** The pools of a new day are full already. */
export function withGemsBack(account: Account, payment: EconomyTables["economy_payments"]): Account {
  const isSameDay = payment.day === account.day;
  return {
    ...account,
    base_gems: account.base_gems + (isSameDay ? payment.base_gems : 0),
    extra_gems: account.extra_gems + (isSameDay ? payment.extra_gems : 0),
    permanent_gems: account.permanent_gems + payment.permanent_gems,
  };
}

export const saveAccount = (changing: Changing, { account_id, ...values }: Account) =>
  changing.updateTable("economy").set(values).where("account_id", "=", account_id).execute();
