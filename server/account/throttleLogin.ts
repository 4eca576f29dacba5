import { accountCodes } from "../../src/core/net/contract/account";
import { minutesWithoutCaptcha } from "../../src/core/net/contract/captcha";
import type { AccountId } from "../core/Api";
import { Refusal } from "../core/Refusal";
import { countAttempt, hourWindowKey } from "../core/rateLimit";
import type { ServerContext } from "../core/ServerFeature";
import { askForCaptcha, redeemCaptchaTicket } from "./captcha";
import { hasUsername } from "./hasUsername";
import type { AccountTables } from "./tables";

interface LoginAttempt {
  readonly context: ServerContext<AccountTables>;
  readonly name: string;
  readonly address: string;
  /** Whether the account has signed in from this network before. Then failures elsewhere do not count. */
  readonly isKnownNetwork: boolean;
}

const resetAfterMs = minutesWithoutCaptcha * 60_000;
/** After this many failed attempts for a username, or from a network, a captcha is required. */
const freeByName = 3;
const freeByAddress = 100;
/** After this many failed attempts for a username, the next one has to wait, each time longer. */
const freeOfWaiting = 10;
const maxWaitMs = 60_000;
/** The limit of failed attempts from one network per hour, for any usernames. Scripts solve captchas, too. */
const maxByAddress = 1000;

/** A network counts as known for this long after the last login from it. */
export const knownNetworkMs = 90 * 24 * 3600_000;

// The username can be any text. Without quotes, it could imitate the key of another counter.
const byName = ({ name, address, isKnownNetwork }: LoginAttempt) =>
  isKnownNetwork ? `login at home ${address} ${JSON.stringify(name)}` : `login ${JSON.stringify(name)}`;
const byAddress = ({ address, context }: LoginAttempt) =>
  hourWindowKey(`login from ${address}`, context.now());

/** Finds the account that a login names, and whether it knows this network. */
export async function findLoginAccount({ context, name, address }: Omit<LoginAttempt, "isKnownNetwork">) {
  const found = await context.database
    .selectFrom("accounts")
    .leftJoin("known_networks", (join) =>
      join
        .onRef("account_id", "=", "accounts.id")
        .on("network", "=", address)
        .on("last_at", ">", new Date(context.now() - knownNetworkMs)),
    )
    .where(hasUsername(name))
    .select(["id", "password_hash", "network"])
    .executeTakeFirst();
  return { account: found, isKnownNetwork: typeof found?.network === "string" };
}

/**
 * Protects passwords from brute force. Counts the attempt before its password is checked. Throws if the
 * attempt is suspicious and no captcha was solved, or if it comes too soon after the last one.
 */
export async function throttleLogin(attempt: LoginAttempt, ticket: string | undefined): Promise<void> {
  const { context, name: username, isKnownNetwork } = attempt;
  const { database } = context;
  const now = context.now();
  const hasSolvedCaptcha = !!ticket && (await redeemCaptchaTicket(context, { ticket, username }));
  const limits = new Map([[byName(attempt), freeByName]]);
  if (!isKnownNetwork) limits.set(byAddress(attempt), freeByAddress);
  const counters = await database
    .selectFrom("attempts")
    .selectAll()
    .where("subject", "in", [...limits.keys()])
    .execute();
  const isSuspicious = counters.some(
    ({ subject, count, last_at }) => count >= limits.get(subject)! && now - last_at.getTime() < resetAfterMs,
  );
  if (isSuspicious && !hasSolvedCaptcha) throw await askForCaptcha(attempt);

  const counting = { database, now, resetAfterMs };
  const fromAddress = await countAttempt({ ...counting, subject: byAddress(attempt) });
  if (!isKnownNetwork) {
    // Parallel attempts all pass the check above before the first of them is counted.
    if (!hasSolvedCaptcha && fromAddress > freeByAddress) throw await askForCaptcha(attempt);
    if (fromAddress > maxByAddress) {
      throw new Refusal(accountCodes.slowDown, {
        zh: "此网络的尝试次数过多，请一小时后再试",
        en: "Too many attempts from this network. Please try again in an hour.",
      });
    }
  }
  const count = await countAttempt({ ...counting, subject: byName(attempt) });
  if (count <= freeOfWaiting) return;
  const waitMs = Math.min(1000 * 2 ** (count - freeOfWaiting), maxWaitMs);
  const counter = counters.find(({ subject }) => subject === byName(attempt));
  // If the counter has changed since it was read, a parallel attempt came first. Only that one may pass.
  const sinceLastMs = counter?.count === count - 1 ? now - counter.last_at.getTime() : 0;
  if (sinceLastMs < waitMs) {
    const seconds = Math.ceil(waitMs / 1000);
    throw new Refusal(accountCodes.slowDown, {
      zh: `尝试次数过多，请 ${seconds} 秒后再试`,
      en: `Too many attempts. Please try again in ${seconds === 1 ? "a second" : `${seconds} seconds`}.`,
    });
  }
}

/**
 * After a successful login, resets the username's counter and remembers the network. The network's counter
 * drops by one, so that a class behind one address does not reach the limit with successful logins.
 */
export async function clearFailedLogins(attempt: LoginAttempt, accountId: AccountId): Promise<void> {
  const { database, now } = attempt.context;
  await database.deleteFrom("attempts").where("subject", "=", byName(attempt)).execute();
  await database
    .updateTable("attempts")
    .set((row) => ({ count: row("count", "-", 1) }))
    .where("subject", "=", byAddress(attempt))
    .execute();
  if (!attempt.address) return;
  const last_at = new Date(now());
  await database
    .insertInto("known_networks")
    .values({ account_id: accountId, network: attempt.address, last_at })
    .onConflict((conflict) => conflict.columns(["account_id", "network"]).doUpdateSet({ last_at }))
    .execute();
}
