import { accountCodes } from "../../src/core/net/contract/account";
import { minutesWithoutCaptcha } from "../../src/core/net/contract/captcha";
import type { AccountId } from "../core/Api";
import { Refusal } from "../core/Refusal";
import { countAttempt, inThisHour } from "../core/rateLimit";
import type { Ground } from "../core/ServerFeature";
import { askForCaptcha, spendTicket } from "./captcha";
import { hasUsername } from "./hasUsername";
import type { AccountTables } from "./tables";

/** A login attempt. */
interface Guess {
  readonly ground: Ground<AccountTables>;
  readonly name: string;
  readonly address: string;
  /** Whether the account has signed in from this network before. Then failures elsewhere do not count. */
  readonly isAtHome: boolean;
}

const forgetAfterMs = minutesWithoutCaptcha * 60_000;
/** After this many failed attempts for a username, or from a network, a captcha is required. */
const freeByName = 3;
const freeByAddress = 100;
/** After this many failed attempts for a username, the next one has to wait, each time longer. */
const freeOfWaiting = 10;
const maxWaitMs = 60_000;
/** The limit of failed attempts from one network per hour, for any usernames. Scripts solve captchas, too. */
const maxByAddress = 1000;

/** A network counts as known for this long after the last login from it. */
export const networkHoldsMs = 90 * 24 * 3600_000;

// The username can be any text. Without quotes, it could imitate the key of another counter.
const byName = ({ name, address, isAtHome }: Guess) =>
  isAtHome ? `login at home ${address} ${JSON.stringify(name)}` : `login ${JSON.stringify(name)}`;
const byAddress = ({ address, ground }: Guess) => inThisHour(`login from ${address}`, ground.now());

/** Finds the account that a login names, and whether it knows this network. */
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
 * Protects passwords from brute force. Counts the attempt before its password is checked. Throws if the
 * attempt is suspicious and no captcha was solved, or if it comes too soon after the last one.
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
    // Parallel attempts all pass the check above before the first of them is counted.
    if (!isHuman && fromAddress > freeByAddress) throw await askForCaptcha(guess);
    if (fromAddress > maxByAddress) {
      throw new Refusal(accountCodes.slowDown, {
        zh: "此网络的尝试次数过多，请一小时后再试",
        en: "Too many attempts from this network. Please try again in an hour.",
      });
    }
  }
  const count = await countAttempt({ ...counting, subject: byName(guess) });
  if (count <= freeOfWaiting) return;
  const waitMs = Math.min(1000 * 2 ** (count - freeOfWaiting), maxWaitMs);
  const last = before.find(({ subject }) => subject === byName(guess))?.last_at;
  // Without an earlier row, all counted attempts are parallel ones.
  const sinceLastMs = last ? now - last.getTime() : 0;
  if (sinceLastMs < waitMs) {
    const seconds = Math.ceil(waitMs / 1000);
    throw new Refusal(accountCodes.slowDown, {
      zh: `尝试次数过多，请 ${seconds} 秒后再试`,
      en: `Too many attempts. Please try again in ${seconds === 1 ? "a second" : `${seconds} seconds`}.`,
    });
  }
}

/**
 * Resets the username's counter after a successful login. The network's counter drops by one, so that a class
 * behind one address does not reach the limit with successful logins.
 */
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
