import { accountCodes } from "../../src/core/net/contract/account";
import { countAttempt, inThisHour } from "../frame/attempts";
import { Refusal } from "../frame/Refusal";
import type { Ground } from "../frame/Subject";
import { askForCaptcha } from "./captcha";
import type { AccountTables } from "./tables";

/** A try to sign in. */
interface Guess {
  ground: Ground<AccountTables>;
  name: string;
  address: string;
}

const forgetAfterMs = 15 * 60_000;
/** After so many wrong passwords for a name, or from an address, a captcha is asked for. */
const freeByName = 3;
const freeByAddress = 100;
/** Beyond so many, the next one has to wait, each time longer. */
const freeOfWaiting = 10;
const longestWaitMs = 60_000;

const byName = ({ name }: Guess) => `login ${name}`;
const byAddress = ({ address, ground }: Guess) => inThisHour(`login from ${address}`, ground.now());

export async function isSuspicious(guess: Guess): Promise<boolean> {
  const { database, now } = guess.ground;
  const counts = await database
    .selectFrom("attempts")
    .select(["subject", "count"])
    .where("subject", "in", [byName(guess), byAddress(guess)])
    .where("last_at", ">", new Date(now() - forgetAfterMs))
    .execute();
  return counts.some(
    ({ subject, count }) => count >= (subject === byName(guess) ? freeByName : freeByAddress),
  );
}

/** Counts the guess, before its password is looked at, and refuses it where the last one was too short ago. */
export async function admitGuess(guess: Guess, { isHuman }: { isHuman: boolean }): Promise<void> {
  const { database, now } = guess.ground;
  const counting = { database, now: now(), forgetAfterMs };
  const { count: fromAddress } = await countAttempt({ ...counting, subject: byAddress(guess) });
  // Those that come at once were all found harmless before the first of them counted.
  if (!isHuman && fromAddress > freeByAddress) throw await askForCaptcha(guess.ground, guess.name);
  const { count, sinceLastMs } = await countAttempt({ ...counting, subject: byName(guess) });
  const waitMs = count <= freeOfWaiting ? 0 : Math.min(1000 * 2 ** (count - freeOfWaiting), longestWaitMs);
  if (sinceLastMs < waitMs) {
    const seconds = Math.ceil(waitMs / 1000);
    throw new Refusal(accountCodes.slowDown, {
      zh: `尝试次数过多，请 ${seconds} 秒后再试`,
      en: `Too many attempts. Please try again in ${seconds} seconds.`,
    });
  }
}

/** The guess was right. A whole class may sign in from one address, so its count takes back only this one. */
export async function forgetGuesses(guess: Guess): Promise<void> {
  const { database } = guess.ground;
  await database.deleteFrom("attempts").where("subject", "=", byName(guess)).execute();
  await database
    .updateTable("attempts")
    .set((attempt) => ({ count: attempt("count", "-", 1) }))
    .where("subject", "=", byAddress(guess))
    .execute();
}
