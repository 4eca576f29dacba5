import { type GemPools, gemsOf, withoutGems } from "../../src/core/net/contract/EconomyPools";
import { economyCodes } from "../../src/core/net/contract/economy";
import type { AccountId } from "../frame/Api";
import { Refusal } from "../frame/Refusal";
import {
  type Changing,
  gemColumns,
  gemValues,
  openAccount,
  saveAccount,
  withPaymentBack,
} from "./openAccount";

export interface Payment {
  readonly accountId: AccountId;
  /** What is paid for, once, such as `ai run 7`. A name that a phone gives gets a word of yours before it. */
  readonly requestId: string;
  readonly gems: number;
  /** The learner's day, as the request tells it. */
  readonly date?: string;
  readonly now: number;
}

const tooFewGems = (gems: number) =>
  new Refusal(economyCodes.tooFewGems, {
    zh: `宝石不足，需要 ${gems} 颗宝石`,
    en: `Not enough gems. You need ${gems}.`,
  });

/**
 * Lays gems aside before the work begins, or says that there are too few. They come back by themselves after `forMs`;
 * holding them once more puts that off. In the caller's transaction, as all of this.
 */
export async function holdGems(changing: Changing, payment: Payment, forMs = 5 * 60_000): Promise<void> {
  await pay(changing, payment, new Date(payment.now + forMs));
}

/**
 * Takes the gems for good, in the transaction that stores what they paid for. Nobody needs to have held them before; where
 * more were held, the rest comes back.
 */
export async function bookGems(changing: Changing, payment: Payment): Promise<void> {
  await pay(changing, payment, null);
}

/** Gives back what is held. What is booked stays so. */
export async function releaseGems(
  changing: Changing,
  { accountId, requestId, date, now }: Omit<Payment, "gems">,
): Promise<void> {
  const account = await openAccount(changing, { accountId, date, now });
  const held = await changing
    .deleteFrom("economy_payments")
    .where("account_id", "=", accountId)
    .where("request_id", "=", requestId)
    .where("held_until", "is not", null)
    .returning(["day", ...gemColumns])
    .execute();
  await saveAccount(changing, held.reduce(withPaymentBack, account));
}

async function pay(
  changing: Changing,
  { accountId, requestId, gems, date, now }: Payment,
  until: Date | null,
) {
  const account = await openAccount(changing, { accountId, date, now });
  const before = await changing
    .selectFrom("economy_payments")
    .select(["day", "held_until", ...gemColumns])
    .where("account_id", "=", accountId)
    .where("request_id", "=", requestId)
    .executeTakeFirst();
  if (before?.held_until === null) {
    await saveAccount(changing, account);
    return;
  }
  if (before) {
    const unused = withoutGems(before, gems);
    await saveAccount(changing, withPaymentBack(account, unused));
    await changing
      .updateTable("economy_payments")
      .set({ held_until: until, ...gemValues(gemsTaken(before, unused)) })
      .where("account_id", "=", accountId)
      .where("request_id", "=", requestId)
      .execute();
    return;
  }
  if (gems > gemsOf(account)) throw tooFewGems(gems);
  const after = withoutGems(account, gems);
  await saveAccount(changing, after);
  await changing
    .insertInto("economy_payments")
    .values({
      account_id: accountId,
      request_id: requestId,
      day: account.day,
      held_until: until,
      ...gemValues(gemsTaken(account, after)),
    })
    .execute();
}

const gemsTaken = (before: GemPools, after: GemPools): GemPools => ({
  dailyBaseGems: before.dailyBaseGems - after.dailyBaseGems,
  dailyExtraGems: before.dailyExtraGems - after.dailyExtraGems,
  permanentGems: before.permanentGems - after.permanentGems,
});
