import { accountCodes } from "../../src/core/net/contract/account";
import { minutesWithoutCaptcha } from "../../src/core/net/contract/captcha";
import type { AccountId } from "../frame/Api";
import { countAttempt, inThisHour } from "../frame/attempts";
import { Refusal } from "../frame/Refusal";
import type { Ground } from "../frame/Subject";
import { askForCaptcha, spendTicket } from "./captcha";
import { hasUsername } from "./hasUsername";
import type { AccountTables } from "./tables";

/** A try to sign in. */
interface Guess {
  readonly ground: Ground<AccountTables>;
  readonly name: string;
  readonly address: string;
  /** Somebody has signed in to this account from there. Whoever guesses elsewhere must not keep them out. */
  readonly isAtHome: boolean;
}

const forgetAfterMs = minutesWithoutCaptcha * 60_000;
/** After so many wrong passwords for a name, or from an address, a captcha is asked for. */
const freeByName = 3;
const freeByAddress = 100;
/** Beyond so many, the next one has to wait, each time longer. */
const freeOfWaiting = 10;
const longestWaitMs = 60_000;
/** Scripts solve captchas, too: an address has so many wrong passwords an hour, for whatever names. */
const mostByAddress = 1000;

export const networkHoldsMs = 90 * 24 * 3600_000;

// In quotes, since a name is whatever somebody typed: it must not read like one of the others.
const byName = ({ name, address, isAtHome }: Guess) =>
  isAtHome ? `login at home ${address} ${JSON.stringify(name)}` : `login ${JSON.stringify(name)}`;
const byAddress = ({ address, ground }: Guess) => inThisHour(`login from ${address}`, ground.now());

/** Whose password is guessed, if anybody has that name. */
export async function findGuessed({ ground, name, address }: Omit<Guess, "isAtHome">) {
  const found = await ground.database
    .selectFrom("accounts")
    .leftJoin("known_networks", (join) =>
      join
        .onRef("account_id", "=", "accounts.id")
        .on("network", "=", address)
        .on("last_at", ">", new Date(ground.now() - networkHoldsMs)),
    )
    .where(hasUsername(name))
    .select(["id", "password_hash", "network"])
    .executeTakeFirst();
  return { account: found, isAtHome: typeof found?.network === "string" };
}

/**
 * Counts the guess, before its password is looked at. Refuses what may be a machine's, unless a captcha was solved for it, and
 * what comes too soon after the last one.
 */
export async function admitGuess(guess: Guess, ticket: string | undefined): Promise<void> {
  const { ground, name: username, isAtHome } = guess;
  const { database } = ground;
  const now = ground.now();
  const isHuman = !!ticket && (await spendTicket(ground, { ticket, username }));
  const limits = new Map([[byName(guess), freeByName]]);
  if (!isAtHome) limits.set(byAddress(guess), freeByAddress);
  const before = await database
    .selectFrom("attempts")
    .selectAll()
    .where("subject", "in", [...limits.keys()])
    .execute();
  const isSuspicious = before.some(
    ({ subject, count, last_at }) => count >= limits.get(subject)! && now - last_at.getTime() < forgetAfterMs,
  );
  if (isSuspicious && !isHuman) throw await askForCaptcha(guess);

  const counting = { database, now, forgetAfterMs };
  const fromAddress = await countAttempt({ ...counting, subject: byAddress(guess) });
  if (!isAtHome) {
    // Those that come at once were all found harmless before the first of them counted.
    if (!isHuman && fromAddress > freeByAddress) throw await askForCaptcha(guess);
    if (fromAddress > mostByAddress) {
      throw new Refusal(accountCodes.slowDown, {
        zh: "此网络的尝试次数过多，请一小时后再试",
        en: "Too many attempts from this network. Please try again in an hour.",
      });
    }
  }
  const count = await countAttempt({ ...counting, subject: byName(guess) });
  if (count <= freeOfWaiting) return;
  const waitMs = Math.min(1000 * 2 ** (count - freeOfWaiting), longestWaitMs);
  const last = before.find(({ subject }) => subject === byName(guess))?.last_at;
  // Where none was there before, all of them have come just now.
  const sinceLastMs = last ? now - last.getTime() : 0;
  if (sinceLastMs < waitMs) {
    const seconds = Math.ceil(waitMs / 1000);
    throw new Refusal(accountCodes.slowDown, {
      zh: `尝试次数过多，请 ${seconds} 秒后再试`,
      en: `Too many attempts. Please try again in ${seconds === 1 ? "a second" : `${seconds} seconds`}.`,
    });
  }
}

/** The guess was right. A whole class may sign in from one address, so its count takes back only this one. */
export async function forgetGuesses(guess: Guess, accountId: AccountId): Promise<void> {
  const { database, now } = guess.ground;
  await database.deleteFrom("attempts").where("subject", "=", byName(guess)).execute();
  await database
    .updateTable("attempts")
    .set((attempt) => ({ count: attempt("count", "-", 1) }))
    .where("subject", "=", byAddress(guess))
    .execute();
  if (!guess.address) return;
  const last_at = new Date(now());
  await database
    .insertInto("known_networks")
    .values({ account_id: accountId, network: guess.address, last_at })
    .onConflict((conflict) => conflict.columns(["account_id", "network"]).doUpdateSet({ last_at }))
    .execute();
}
