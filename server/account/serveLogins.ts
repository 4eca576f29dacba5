import { createHash, randomBytes } from "node:crypto";
import * as contract from "../../src/core/net/contract/account";
import { accountCodes, captchaTicketHeader } from "../../src/core/net/contract/account";
import type { AccountId, Api, Caller } from "../core/Api";
import { loginExpired, Refusal, serverBusy } from "../core/Refusal";
import { type ServerContext, withConnection } from "../core/ServerFeature";
import type { Database } from "../database/openDatabase";
import { currentCaller } from "../queue/currentCaller";
import { FairQueuePerNetwork } from "../queue/FairQueuePerNetwork";
import { AccessTokens } from "./AccessTokens";
import { hashPassword, isPassword } from "./passwords";
import type { AccountTables } from "./tables";
import { clearFailedLogins, findLoginAccount, throttleLogin } from "./throttleLogin";

/** A phone that was not used for this long has to sign in again. */
const validMs = 400 * 24 * 3600_000;
/** Per account, which a class may share. Without a limit, thousands of logins would fill the disk. */
const maxPhones = 100;
/**
 * Limits parallel logins of a network. Each one counts as failed until its password was checked, so a whole
 * class at once would look like an attack.
 */
const loginQueue = new FairQueuePerNetwork(12);
/** Behind more than these, a phone would give up before its login is processed. */
const maxWaiting = 64;

const wrongPassword = () =>
  new Refusal(accountCodes.wrongPassword, { zh: "用户名或密码错误", en: "Wrong username or password" });

const hashToken = (token: string) => createHash("sha256").update(token).digest("hex");

/** The endpoints to sign in, to refresh access tokens, and to sign out. */
export function serveLogins(api: Api, context: ServerContext<AccountTables>) {
  const { database, now, settings } = context;
  const tokens = new AccessTokens(context);
  // Limits parallel logins of an account, which a class may share: the fourth would require a captcha. Each
  // process has a queue of its own, so with `databaseUrl`, this is enough for three processes.
  const loginQueueOfName = new FairQueuePerNetwork(settings.databaseUrl ? 1 : 3);
  // Against timing attacks: the response for an unknown username takes as long as for a wrong password.
  let dummyHash: Promise<string> | undefined;

  /** Signs a phone in. Beyond the limit, it signs out those that were not used for longest. */
  async function openLogin(database: Database<AccountTables>, accountId: AccountId) {
    const refreshToken = randomBytes(32).toString("base64url");
    const { id: loginId } = await database
      .insertInto("logins")
      .values({
        account_id: accountId,
        token_hash: hashToken(refreshToken),
        expires_at: new Date(now() + validMs),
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
          .offset(maxPhones),
      )
      .execute();
    return { loginId, refreshToken };
  }

  async function signIn(name: string, password: string, caller: Caller) {
    const { attempt, account } = await withConnection(context, async (context) => {
      const login = { context, name, address: caller.address };
      const { account, isKnownNetwork } = await findLoginAccount(login);
      const attempt = { ...login, isKnownNetwork };
      await throttleLogin(attempt, caller.header(captchaTicketHeader));
      return { attempt, account };
    });
    dummyHash ??= hashPassword(randomBytes(16).toString("hex"), settings.passwordCost);
    const isRight = await isPassword(password, account?.password_hash ?? (await dummyHash));
    if (!account || !isRight) throw wrongPassword();
    const accountId = account.id;
    // One transaction waits for the disk once, separate queries would wait each time.
    const { loginId, refreshToken } = await database.transaction().execute(async (database) => {
      const login = await openLogin(database, accountId);
      // Comes last, since it locks the network's counter, and all other logins from there wait for it.
      await clearFailedLogins({ ...attempt, context: { ...context, database } }, accountId);
      return login;
    });
    return { accessToken: await tokens.issue({ accountId, loginId }), refreshToken };
  }

  api.handle(contract.login, ({ username, password }, caller) => {
    const name = username.trim().toLowerCase();
    const key = currentCaller();
    const keyOfName = { ...key, network: `${caller.address} ${name}` };
    if (loginQueue.countAhead(key) + loginQueueOfName.countAhead(keyOfName) > maxWaiting) throw serverBusy();
    return loginQueueOfName.run(keyOfName, () => loginQueue.run(key, () => signIn(name, password, caller)));
  });

  // The refresh token stays the same: if the response with a new one got lost, the phone would be signed out.
  api.handle(contract.refresh, async ({ refresh_token }) => {
    const login = await database
      .updateTable("logins")
      .set({ expires_at: new Date(now() + validMs) })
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

  api.handle(contract.logout, async ({ refresh_token }) => {
    await database.deleteFrom("logins").where("token_hash", "=", hashToken(refresh_token)).execute();
  });
}
