import { createHash, randomBytes } from "node:crypto";
import * as contract from "../../src/core/net/contract/account";
import { accountCodes, captchaTicketHeader } from "../../src/core/net/contract/account";
import type { Text } from "../../src/core/text/Text";
import type { AccountId, Caller } from "../frame/Api";
import { countThisHour } from "../frame/attempts";
import { crowded, loginExpired, Refusal, tooMany } from "../frame/Refusal";
import { subject } from "../frame/Subject";
import { serverLog } from "../frame/serverLog";
import { Turns } from "../turns/Turns";
import { whoAsks } from "../turns/whoAsks";
import { AccessTokens } from "./AccessTokens";
import { askForCaptcha, serveCaptcha, spendTicket } from "./captcha";
import { admitGuess, forgetGuesses, isAtHome, isSuspicious, networkHoldsMs } from "./guesses";
import { hasUsername } from "./hasUsername";
import { hashPassword, isPassword } from "./passwords";
import { type AccountTables, accountMigrations } from "./tables";

const day = 24 * 3600_000;
/** A phone that was not used for so long signs in again. */
const loginHoldsMs = 400 * day;
const passwordsAnHour = 20;
const longestPassword = 256;
/** Each counts as a guess until it has proved right. A class that signs in at the same time would look like a machine. */
const logins = new Turns(4);
/** Beyond these, a phone would no longer be there when its turn comes. */
const mostWaiting = 50;

const texts = {
  wrongPassword: { zh: "用户名或密码错误", en: "Wrong username or password" },
  nameRule: {
    zh: "用户名须以字母开头，长 3-20 位，只含字母、数字或下划线",
    en: "A username has 3-20 letters, digits or underscores and starts with a letter",
  },
  passwordRule: { zh: "密码长度须为 6-256 位", en: "A password has 6 to 256 characters" },
  passwordsDiffer: { zh: "两次输入的密码不一致", en: "Passwords do not match" },
  nameTaken: { zh: "该用户名已被注册", en: "This username is taken" },
  tooManyNew: {
    zh: "注册过于频繁，请稍后再试",
    en: "Too many new accounts from this network. Please try again later.",
  },
  tooManyPasswords: { zh: "修改过于频繁，请稍后再试", en: "Too many changes. Please try again later." },
} satisfies Record<string, Text>;

const refuse = (text: Text, code = 1000) => new Refusal(code, text);

const hashToken = (token: string) => createHash("sha256").update(token).digest("hex");

function checkPassword({ password, re_password }: { password: string; re_password: string }) {
  const { length } = password;
  if (length < contract.shortestPassword || length > longestPassword) throw refuse(texts.passwordRule);
  if (password !== re_password) throw refuse(texts.passwordsDiffer);
}

export const account = subject<AccountTables>({
  name: "account",
  migrations: accountMigrations,
  async tidy({ database, now }) {
    for (const table of ["logins", "captchas"] as const)
      await database.deleteFrom(table).where("expires_at", "<", new Date(now())).execute();
    await database
      .deleteFrom("attempts")
      .where("last_at", "<", new Date(now() - day))
      .execute();
    await database
      .deleteFrom("known_networks")
      .where("last_at", "<", new Date(now() - networkHoldsMs))
      .execute();
    await database
      .updateTable("accounts")
      .set({ registration_id: null })
      .where("registration_id", "is not", null)
      .where("created_at", "<", new Date(now() - day))
      .execute();
  },
  serve(api, ground) {
    const { database, now, settings } = ground;
    const hash = (password: string) => hashPassword(password, settings.passwordCost);
    // For names that do not exist: the answer takes as long as for a wrong password.
    let hashOfNobody: Promise<string> | undefined;
    const tokens = new AccessTokens(ground);

    const findByName = (username: string) =>
      database
        .selectFrom("accounts")
        .select(["id", "password_hash", "registration_id"])
        .where(hasUsername(username))
        .executeTakeFirst();

    /** Signs in one more phone. */
    async function openLogin(accountId: AccountId) {
      const refreshToken = randomBytes(32).toString("base64url");
      const { id } = await database
        .insertInto("logins")
        .values({
          account_id: accountId,
          token_hash: hashToken(refreshToken),
          expires_at: new Date(now() + loginHoldsMs),
        })
        .returning("id")
        .executeTakeFirstOrThrow();
      return { accessToken: await tokens.issue({ accountId, loginId: id }), refreshToken };
    }

    async function signIn(name: string, password: string, caller: Caller) {
      const where = { ground, name, address: caller.address };
      const guess = { ...where, isAtHome: await isAtHome(where) };
      const ticket = caller.header(captchaTicketHeader);
      const isHuman = !!ticket && (await spendTicket(ground, { ticket, username: name }));
      if (!isHuman && (await isSuspicious(guess))) throw await askForCaptcha(guess);
      await admitGuess(guess, { isHuman });
      const found = await findByName(name);
      hashOfNobody ??= hash(randomBytes(16).toString("hex"));
      const isRight = await isPassword(password, found?.password_hash ?? (await hashOfNobody));
      if (!found || !isRight) throw refuse(texts.wrongPassword, accountCodes.wrongPassword);
      await forgetGuesses(guess, found.id);
      return openLogin(found.id);
    }

    api.answer(contract.login, ({ username, password }, caller) => {
      if (logins.before(whoAsks()) > mostWaiting) throw crowded();
      return logins.take(whoAsks(), () => signIn(username.trim().toLowerCase(), password, caller));
    });

    api.answer(contract.register, async (request, { address }) => {
      const username = request.username.trim();
      if (!contract.registerUsernamePattern.test(username)) throw refuse(texts.nameRule);
      checkPassword(request);
      /** Whether this phone has it already, and only the answer was lost. To know the password is not enough. */
      const isTaken = async () => {
        const found = await findByName(username);
        if (!found) return false;
        const isRepeated = !!request.request_id && request.request_id === found.registration_id;
        if (isRepeated && (await isPassword(request.password, found.password_hash))) return true;
        throw refuse(texts.nameTaken, accountCodes.nameTaken);
      };
      if (await isTaken()) return;
      const count = await countThisHour({ database, now: now(), subject: `register from ${address}` });
      if (count > settings.registrationsAnHour) {
        if (count === settings.registrationsAnHour + 1) {
          serverLog.info(
            `${address} has made ${settings.registrationsAnHour} accounts within an hour, and gets no more. REGISTRATIONS_AN_HOUR allows others.`,
          );
        }
        throw tooMany(texts.tooManyNew);
      }
      const stored = await database
        .insertInto("accounts")
        .values({
          username,
          password_hash: await hash(request.password),
          registration_id: request.request_id ?? null,
          created_at: new Date(now()),
        })
        .onConflict((conflict) => conflict.doNothing())
        .returning("id")
        .executeTakeFirst();
      if (!stored) await isTaken();
    });

    // The refresh token stays the same: an answer that is lost on its way must not sign the phone out.
    api.answer(contract.refresh, async ({ refresh_token }) => {
      const login = await database
        .updateTable("logins")
        .set({ expires_at: new Date(now() + loginHoldsMs) })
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

    api.answer(contract.userInfo, async (_request, { accountId }) => {
      const found = await database
        .selectFrom("accounts")
        .select(["username", "nickname"])
        .where("id", "=", accountId)
        .executeTakeFirst();
      if (!found) throw loginExpired();
      return { username: found.username, nickname: found.nickname ?? found.username };
    });

    api.answer(contract.changePassword, async (request, { accountId, loginId, address }) => {
      checkPassword(request);
      const count = await countThisHour({ database, now: now(), subject: `password of ${accountId}` });
      if (count > passwordsAnHour) throw tooMany(texts.tooManyPasswords);
      const password_hash = await hash(request.password);
      await database.transaction().execute(async (transaction) => {
        // Its access token outlives a login for a while. Whoever was signed out must not take the account back.
        const login = await transaction
          .selectFrom("logins")
          .select("id")
          .where("id", "=", loginId)
          .forUpdate()
          .executeTakeFirst();
        if (!login) throw loginExpired();
        await transaction
          .updateTable("accounts")
          .set({ password_hash })
          .where("id", "=", accountId)
          .execute();
        // Whoever changes it may fear that somebody else knows the old one.
        await transaction
          .deleteFrom("logins")
          .where("account_id", "=", accountId)
          .where("id", "!=", loginId)
          .execute();
        await transaction
          .deleteFrom("known_networks")
          .where("account_id", "=", accountId)
          .where("network", "!=", address)
          .execute();
      });
    });

    serveCaptcha(api, ground);
  },
});
