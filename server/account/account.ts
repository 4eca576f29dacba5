import * as contract from "../../src/core/net/contract/account";
import { accountCodes } from "../../src/core/net/contract/account";
import type { Text } from "../../src/core/text/Text";
import { loginExpired, Refusal, tooManyRequests } from "../core/Refusal";
import { countAttempt, exceedsRateLimit, hourWindowKey } from "../core/rateLimit";
import { defineFeature, withConnection } from "../core/ServerFeature";
import { serverLog } from "../core/serverLog";
import { serveCaptcha } from "./captcha";
import { hasUsername } from "./hasUsername";
import { hashPassword, isPassword } from "./passwords";
import { serveLogins } from "./serveLogins";
import { type AccountTables, accountMigrations } from "./tables";
import { knownNetworkMs } from "./throttleLogin";

const day = 24 * 3600_000;
const passwordsAnHour = { caller: 20 };
const maxPasswordLength = 256;

const texts = {
  nameRule: {
    zh: "用户名须以字母开头，长 3-20 位，只含字母、数字或下划线",
    en: "Usernames need 3-20 letters, digits or underscores, starting with a letter",
  },
  passwordRule: { zh: "密码长度须为 6-256 位", en: "Passwords need 6-256 characters" },
  passwordsDiffer: { zh: "两次输入的密码不一致", en: "Passwords do not match" },
  nameTaken: { zh: "该用户名已被注册", en: "This username is taken" },
  tooManyNew: {
    zh: "注册过于频繁，请稍后再试",
    en: "Too many new accounts from this network. Please try again later.",
  },
  tooManyPasswords: { zh: "修改过于频繁，请稍后再试", en: "Too many changes. Please try again later." },
} satisfies Record<string, Text>;

const refuse = (text: Text, code = 1000) => new Refusal(code, text);

function checkPassword({ password, re_password }: { password: string; re_password: string }) {
  const { length } = password;
  if (length < contract.minPasswordLength || length > maxPasswordLength) throw refuse(texts.passwordRule);
  if (password !== re_password) throw refuse(texts.passwordsDiffer);
}

export const account = defineFeature<AccountTables>({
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
      .where("last_at", "<", new Date(now() - knownNetworkMs))
      .execute();
    await database
      .updateTable("accounts")
      .set({ registration_id: null })
      .where("registration_id", "is not", null)
      .where("created_at", "<", new Date(now() - day))
      .execute();
  },
  serve(api, context) {
    const { database, now, settings } = context;
    const hash = (password: string) => hashPassword(password, settings.passwordCost);

    api.handle(contract.register, async (request, { address }) => {
      const username = request.username.trim();
      if (!contract.registerUsernamePattern.test(username)) throw refuse(texts.nameRule);
      checkPassword(request);
      const findByName = ({ database }: typeof context) =>
        database
          .selectFrom("accounts")
          .select(["password_hash", "registration_id"])
          .where(hasUsername(username))
          .executeTakeFirst();
      /**
       * Throws unless this is a retry: the phone has registered the name, but the response was lost. Somebody
       * else with the same password must not pass.
       */
      const refuseTaken = async (found: Awaited<ReturnType<typeof findByName>>) => {
        const isRepeated = !!request.request_id && request.request_id === found?.registration_id;
        if (isRepeated && (await isPassword(request.password, found.password_hash))) return;
        throw refuse(texts.nameTaken, accountCodes.nameTaken);
      };
      const { existing, count } = await withConnection(context, async (context) => {
        const existing = await findByName(context);
        const subject = hourWindowKey(`register from ${address}`, now());
        return { existing, count: existing ? 0 : await countAttempt({ ...context, now: now(), subject }) };
      });
      if (existing) return refuseTaken(existing);
      if (count > settings.registrationsAnHour) {
        if (count === settings.registrationsAnHour + 1) {
          serverLog.info(
            `${address} has registered ${settings.registrationsAnHour} accounts within an hour, and can register no more until the next one. REGISTRATIONS_AN_HOUR sets this limit.`,
          );
        }
        throw tooManyRequests(texts.tooManyNew);
      }
      const newAccount = await database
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
      if (!newAccount) await refuseTaken(await findByName(context));
    });

    api.handle(contract.userInfo, async (_request, { accountId }) => {
      const found = await database
        .selectFrom("accounts")
        .select(["username", "nickname"])
        .where("id", "=", accountId)
        .executeTakeFirst();
      if (!found) throw loginExpired();
      return { username: found.username, nickname: found.nickname ?? found.username };
    });

    api.handle(contract.changePassword, async (request, { accountId, loginId, address }) => {
      checkPassword(request);
      if (await exceedsRateLimit("new passwords", { database, now: now(), limit: passwordsAnHour }))
        throw tooManyRequests(texts.tooManyPasswords);
      const password_hash = await hash(request.password);
      await database.transaction().execute(async (transaction) => {
        // An access token outlives its login. A phone that was signed out must not take the account back.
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
        // Signs out all other phones: somebody else may know the old password.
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

    serveLogins(api, context);
    serveCaptcha(api, context);
  },
});
