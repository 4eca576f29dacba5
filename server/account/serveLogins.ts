import { createHash, randomBytes } from "node:crypto";
import * as contract from "../../src/core/net/contract/account";
import { accountCodes, captchaTicketHeader } from "../../src/core/net/contract/account";
import type { Database } from "../database/openDatabase";
import type { AccountId, Api, Caller } from "../frame/Api";
import { crowded, loginExpired, Refusal } from "../frame/Refusal";
import { type Ground, inOneTurn } from "../frame/Subject";
import { TurnsByNetwork } from "../turns/TurnsByNetwork";
import { whoAsks } from "../turns/whoAsks";
import { AccessTokens } from "./AccessTokens";
import { admitGuess, findGuessed, forgetGuesses } from "./guesses";
import { hashPassword, isPassword } from "./passwords";
import type { AccountTables } from "./tables";

/** A phone that was not used for so long signs in again. */
const holdsMs = 400 * 24 * 3600_000;
/** Of an account, which a class may share. Whoever signs in by the thousand would fill the disk. */
const mostPhones = 100;
/** Each counts as a guess until it has proved right. A class that signs in at the same time would look like a machine. */
const logins = new TurnsByNetwork(12);
/** The same for a class that shares one account. A fourth would be asked for a captcha. */
const loginsOfName = new TurnsByNetwork(3);
/** Beyond these, a phone would no longer be there when its turn comes. */
const mostWaiting = 64;

const wrongPassword = () =>
  new Refusal(accountCodes.wrongPassword, { zh: "用户名或密码错误", en: "Wrong username or password" });

const hashToken = (token: string) => createHash("sha256").update(token).digest("hex");

/** How phones sign in, stay signed in, and sign out. */
export function serveLogins(api: Api, ground: Ground<AccountTables>) {
  const { database, now, settings } = ground;
  const tokens = new AccessTokens(ground);
  // For names that do not exist: the answer takes as long as for a wrong password.
  let hashOfNobody: Promise<string> | undefined;

  /** One more phone. Signs out those that were not used for longest. */
  async function openLogin(database: Database<AccountTables>, accountId: AccountId) {
    const refreshToken = randomBytes(32).toString("base64url");
    const { id: loginId } = await database
      .insertInto("logins")
      .values({
        account_id: accountId,
        token_hash: hashToken(refreshToken),
        expires_at: new Date(now() + holdsMs),
      })
      .returning("id")
      .executeTakeFirstOrThrow();
    await database
      .deleteFrom("logins")
      .where("id", "in", (logins) =>
        logins
          .selectFrom("logins")
          .select("id")
          .where("account_id", "=", accountId)
          .orderBy("expires_at", "desc")
          .orderBy("id", "desc")
          .offset(mostPhones),
      )
      .execute();
    return { loginId, refreshToken };
  }

  async function signIn(name: string, password: string, caller: Caller) {
    const { guess, account } = await inOneTurn(ground, async (ground) => {
      const where = { ground, name, address: caller.address };
      const { account, isAtHome } = await findGuessed(where);
      const guess = { ...where, isAtHome };
      await admitGuess(guess, caller.header(captchaTicketHeader));
      return { guess, account };
    });
    hashOfNobody ??= hashPassword(randomBytes(16).toString("hex"), settings.passwordCost);
    const isRight = await isPassword(password, account?.password_hash ?? (await hashOfNobody));
    if (!account || !isRight) throw wrongPassword();
    const accountId = account.id;
    // Stored at once: each on its own would wait for the disk.
    const { loginId, refreshToken } = await database.transaction().execute(async (database) => {
      const login = await openLogin(database, accountId);
      // Last, since their whole network waits for its count meanwhile.
      await forgetGuesses({ ...guess, ground: { ...ground, database } }, accountId);
      return login;
    });
    return { accessToken: await tokens.issue({ accountId, loginId }), refreshToken };
  }

  api.answer(contract.login, ({ username, password }, caller) => {
    const name = username.trim().toLowerCase();
    const who = whoAsks();
    const ofName = { ...who, network: `${caller.address} ${name}` };
    if (logins.before(who) + loginsOfName.before(ofName) > mostWaiting) throw crowded();
    return loginsOfName.take(ofName, () => logins.take(who, () => signIn(name, password, caller)));
  });

  // The refresh token stays the same: an answer that is lost on its way must not sign the phone out.
  api.answer(contract.refresh, async ({ refresh_token }) => {
    const login = await database
      .updateTable("logins")
      .set({ expires_at: new Date(now() + holdsMs) })
      .where("token_hash", "=", hashToken(refresh_token))
      .where("expires_at", ">", new Date(now()))
      .returning(["id", "account_id"])
      .executeTakeFirst();
    if (!login) throw loginExpired();
    return {
      accessToken: await tokens.issue({ accountId: login.account_id, loginId: login.id }),
      refreshToken: refresh_token,
    };
  });

  api.answer(contract.logout, async ({ refresh_token }) => {
    await database.deleteFrom("logins").where("token_hash", "=", hashToken(refresh_token)).execute();
  });
}
