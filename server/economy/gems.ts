import { type GemPools, gemsOf, withoutGems } from "../../src/core/net/contract/EconomyPools";
import { economyCodes } from "../../src/core/net/contract/economy";
import type { AccountId } from "../core/Api";
import { Refusal } from "../core/Refusal";
import {
  type EconomyTransaction,
  gemColumns,
  gemValues,
  lockBalance,
  saveBalance,
  withRefund,
} from "./lockBalance";

export interface Payment {
  readonly accountId: AccountId;
  /** The idempotency key, such as `ai run 7`: it is charged once. Add a prefix to ids from a phone. */
  readonly requestId: string;
  readonly gems: number;
  /** The learner's date, as sent in the request. */
  readonly date?: string;
  readonly now: number;
}

const tooFewGems = (gems: number) =>
  new Refusal(economyCodes.tooFewGems, {
    zh: `宝石不足，需要 ${gems} 颗宝石`,
    en: `Not enough gems. You need ${gems}.`,
  });

/**
 * Reserves gems before the work begins, and throws if there are too few. The reservation ends after `forMs`.
 * Another call extends it. All functions here run in the caller's transaction.
 */
export async function reserveGems(
  transaction: EconomyTransaction,
  payment: Payment,
  forMs = 5 * 60_000,
): Promise<void> {
  await pay(transaction, payment, new Date(payment.now + forMs));
}

/**
 * Charges the gems, in the transaction that stores what they paid for. A reservation is not required. If it
 * was larger, the rest is refunded.
 */
export async function chargeGems(transaction: EconomyTransaction, payment: Payment): Promise<void> {
  await pay(transaction, payment, null);
}

/** Releases reserved gems. Charged ones are not refunded. */
export async function releaseGems(
  transaction: EconomyTransaction,
  { accountId, requestId, date, now }: Omit<Payment, "gems">,
): Promise<void> {
  const balance = await lockBalance(transaction, { accountId, date, now });
  const reservations = await transaction
    .deleteFrom("economy_payments")
    .where("account_id", "=", accountId)
    .where("request_id", "=", requestId)
    .where("held_until", "is not", null)
    .returning(["day", ...gemColumns])
    .execute();
  await saveBalance(transaction, reservations.reduce(withRefund, balance));
}

async function pay(
  transaction: EconomyTransaction,
  { accountId, requestId, gems, date, now }: Payment,
  until: Date | null,
) {
  const balance = await lockBalance(transaction, { accountId, date, now });
  const earlierPayment = await transaction
    .selectFrom("economy_payments")
    .select(["day", "held_until", ...gemColumns])
    .where("account_id", "=", accountId)
    .where("request_id", "=", requestId)
    .executeTakeFirst();
  if (earlierPayment?.held_until === null) {
    await saveBalance(transaction, balance);
    return;
  }
  if (earlierPayment) {
    const unusedGems = withoutGems(earlierPayment, gems);
    await saveBalance(transaction, withRefund(balance, unusedGems));
    await transaction
      .updateTable("economy_payments")
      .set({ held_until: until, ...gemValues(gemsTaken(earlierPayment, unusedGems)) })
      .where("account_id", "=", accountId)
      .where("request_id", "=", requestId)
      .execute();
    return;
  }
  if (gems > gemsOf(balance)) throw tooFewGems(gems);
  const after = withoutGems(balance, gems);
  await saveBalance(transaction, after);
  await transaction
    .insertInto("economy_payments")
    .values({
      account_id: accountId,
      request_id: requestId,
      day: balance.day,
      held_until: until,
      ...gemValues(gemsTaken(balance, after)),
    })
    .execute();
}

const gemsTaken = (before: GemPools, after: GemPools): GemPools => ({
  dailyBaseGems: before.dailyBaseGems - after.dailyBaseGems,
  dailyExtraGems: before.dailyExtraGems - after.dailyExtraGems,
  permanentGems: before.permanentGems - after.permanentGems,
});
