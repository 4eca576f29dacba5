import { describe, expect, it } from "vitest";
import * as contract from "../../src/core/net/contract/account";
import { accountCodes, captchaTicketHeader } from "../../src/core/net/contract/account";
import { generateCaptcha, verifyCaptcha } from "../../src/core/net/contract/captcha";
import { syncStudy } from "../../src/core/net/contract/economy";
import { apiCodes } from "../../src/core/net/contract/endpoint";
import { withTables } from "../database/openDatabase";
import { openTestServer, type TestServer, testDatabases } from "../openTestServer";
import { account } from "./account";
import type { AccountTables } from "./tables";

const phone = { device_id: "device_1", device_name: "Phone", os_type: "android" };
const twice = (password: string) => ({ password, re_password: password });

const signUp = (server: TestServer, username: string, password = "secret1") =>
  server.request(contract.register, { username, ...twice(password), ...phone });

async function signIn(server: TestServer, username: string, password = "secret1") {
  const { data } = await server.request(contract.login, { username, password });
  return data as { accessToken: string; refreshToken: string };
}

const later = ({ clock }: TestServer, seconds: number) => clock.set(clock.now() + seconds * 1000);

describe.each(testDatabases)("on the %s database", (on) => {
  it("signs people in to their own accounts", async () => {
    const server = await openTestServer({ on });
    expect((await signUp(server, "Anna")).code).toBe(0);
    expect((await signUp(server, "ben")).code).toBe(0);
    const [anna, ben] = [await signIn(server, " anna "), await signIn(server, "ben")];
    expect((await server.request(contract.userInfo, {}, { as: anna.accessToken })).data).toEqual({
      username: "Anna",
      nickname: "Anna",
    });
    expect((await server.request(contract.userInfo, {}, { as: ben.accessToken })).data.username).toBe("ben");
    expect((await server.request(contract.userInfo)).code).toBe(apiCodes.loginExpired);
  });

  it("registers a name once, even for parallel requests with other capitals", async () => {
    const server = await openTestServer({ on });
    const codes = await Promise.all(
      ["anna", "Anna", "ANNA"].map(async (name) => (await signUp(server, name)).code),
    );
    expect(codes.sort()).toEqual([0, accountCodes.nameTaken, accountCodes.nameTaken]);
  });

  it("repeats the response to a retried registration, but not for others who know the password", async () => {
    const server = await openTestServer({ on });
    const request = { username: "anna", ...twice("secret1"), ...phone, request_id: "request of anna" };
    const register = async (changed: object) =>
      (await server.request(contract.register, { ...request, ...changed })).code;
    expect(await register({})).toBe(0);
    expect(await register({})).toBe(0);
    expect(await register({ request_id: undefined })).toBe(accountCodes.nameTaken);
    expect(await register({ request_id: "request of ben" })).toBe(accountCodes.nameTaken);
    expect(await register(twice("secret2"))).toBe(accountCodes.nameTaken);
  });

  it.each([
    { username: "1anna" },
    { username: "an" },
    { username: "anna-b" },
    { password: "12345", re_password: "12345" },
    { re_password: "another" },
  ])("does not register %j", async (wrong) => {
    const server = await openTestServer({ on });
    const request = { username: "anna", ...twice("secret1"), ...phone, ...wrong };
    expect((await server.request(contract.register, request)).code).not.toBe(0);
    expect((await server.request(contract.login, request)).code).toBe(accountCodes.wrongPassword);
  });

  it("refreshes an expired access token until the phone signs out", async () => {
    const server = await openTestServer({ on });
    await signUp(server, "anna");
    const { accessToken, refreshToken } = await signIn(server, "anna");
    later(server, 3601);
    expect((await server.request(contract.userInfo, {}, { as: accessToken })).code).toBe(
      apiCodes.loginExpired,
    );
    const request = { refresh_token: refreshToken };
    // The first response may be lost, so the same refresh token has to work again.
    await server.request(contract.refresh, request);
    const { data } = await server.request(contract.refresh, request);
    expect((await server.request(contract.userInfo, {}, { as: data.accessToken })).code).toBe(0);
    await server.request(contract.logout, request);
    expect((await server.request(contract.refresh, request)).code).toBe(apiCodes.loginExpired);
  });

  it("rejects forged access tokens", async () => {
    const server = await openTestServer({ on });
    for (const name of ["anna", "ben"]) await signUp(server, name);
    const [header, claims = "", signature] = (await signIn(server, "ben")).accessToken.split(".");
    const ofAnna = Buffer.from(atob(claims).replace('"uid":2', '"uid":1')).toString("base64url");
    const unsigned = Buffer.from('{"alg":"none"}').toString("base64url");
    const forged = [`${header}.${ofAnna}.${signature}`, `${unsigned}.${ofAnna}.`, `${header}.${claims}`, "x"];
    for (const as of forged)
      expect((await server.request(contract.userInfo, {}, { as })).code, as).toBe(apiCodes.loginExpired);
  });

  it("signs the other phones out when the password changes", async () => {
    const server = await openTestServer({ on });
    await signUp(server, "anna");
    const [mine, other] = [await signIn(server, "anna"), await signIn(server, "anna")];
    await server.request(contract.changePassword, twice("secret2"), { as: mine.accessToken });
    const refresh = async (refresh_token: string) =>
      (await server.request(contract.refresh, { refresh_token })).code;
    expect(await refresh(mine.refreshToken)).toBe(0);
    expect(await refresh(other.refreshToken)).toBe(apiCodes.loginExpired);
    const login = async (password: string) =>
      (await server.request(contract.login, { username: "anna", password })).code;
    expect(await login("secret1")).toBe(accountCodes.wrongPassword);
    expect(await login("secret2")).toBe(0);
    const study = { date: "2026-03-10", study_count: 1, energy_consumed: 1 };
    expect((await server.request(syncStudy, study, { as: mine.accessToken })).code).toBe(0);
    expect((await server.request(syncStudy, study, { as: other.accessToken })).code).toBe(
      apiCodes.loginExpired,
    );
    const takeBack = await server.request(contract.changePassword, twice("secret3"), {
      as: other.accessToken,
    });
    expect(takeBack.code).toBe(apiCodes.loginExpired);
    expect(await login("secret2")).toBe(0);
  });

  it("requires a captcha after three wrong passwords, and accepts a solved one once", async () => {
    const server = await openTestServer({ on });
    await signUp(server, "anna");
    const login = (password: string, ticket = "") =>
      server.request(
        contract.login,
        { username: "anna", password },
        { headers: { [captchaTicketHeader]: ticket } },
      );
    for (let time = 0; time < 3; time++) await login("wrong");
    const refusal = await login("secret1");
    expect(refusal).toMatchObject({ code: accountCodes.captchaNeeded, data: { captcha_required: true } });
    const captcha_token = String((refusal.data as unknown as { captcha_token: string }).captcha_token);

    const solve = async (missBy: number) => {
      const { data } = await server.request(generateCaptcha, { type: "slide", captcha_token });
      const { tile_x } = await withTables<AccountTables>(server.database)
        .selectFrom("captchas")
        .select("tile_x")
        .where("key", "=", data.key!)
        .executeTakeFirstOrThrow();
      const points = `${tile_x! + missBy},${data.tile_y}`;
      const verify = () =>
        server.request(verifyCaptcha, { type: "slide", key: data.key!, captcha_token, points });
      const first = await verify();
      expect((await verify()).code, "a puzzle allows one attempt").not.toBe(0);
      return first.data;
    };
    expect(await solve(20)).toMatchObject({ passed: false, message: expect.stringContaining("place") });
    const { passed, ticket } = await solve(-3);
    expect(passed).toBe(true);
    expect((await login("wrong", ticket)).code).toBe(accountCodes.wrongPassword);
    expect((await login("secret1", ticket)).code).toBe(accountCodes.captchaNeeded);
    later(server, 16 * 60);
    expect((await login("secret1")).code).toBe(0);
  });

  it("keeps an account open for its known networks while others guess the password", async () => {
    const server = await openTestServer({ on, trustsProxy: true });
    await signUp(server, "anna");
    const login = async (address: string, password: string) =>
      (
        await server.request(
          contract.login,
          { username: "anna", password },
          { headers: { "X-Forwarded-For": address } },
        )
      ).code;
    expect(await login("2001:db8:0:1::5", "secret1")).toBe(0);
    for (let guess = 0; guess < 20; guess++) await login("203.0.113.9", "wrong");
    expect(await login("203.0.113.9", "secret1")).toBe(accountCodes.captchaNeeded);
    expect(await login("2001:db8:0:1::77", "secret1")).toBe(0);
    // This username imitates the key of another counter.
    const imitation = { username: 'at home 2001:db8:0:1::/64 "anna"', password: "wrong" };
    for (let guess = 0; guess < 5; guess++) await server.request(contract.login, imitation);
    expect(await login("2001:db8:0:1::77", "secret1")).toBe(0);
  });

  it("checks only a few of many parallel guesses", async () => {
    const server = await openTestServer({ on });
    await signUp(server, "anna");
    const guesses = Array.from({ length: 40 }, (_, index) =>
      server.request(contract.login, { username: "anna", password: `guess ${index}` }),
    );
    const codes = (await Promise.all(guesses)).map(({ code }) => code);
    expect(codes.filter((code) => code === accountCodes.wrongPassword).length).toBeLessThanOrEqual(10);
  });

  it("checks one password a minute after many failures, even if many networks solve captchas", async () => {
    const server = await openTestServer({ on, trustsProxy: true });
    await signUp(server, "anna");
    const guess = async (ticket: string, network: string) => {
      await withTables<AccountTables>(server.database)
        .insertInto("captchas")
        .values({ key: ticket, username: "anna", ticket, expires_at: new Date(server.clock.now() + 60_000) })
        .execute();
      const headers = { [captchaTicketHeader]: ticket, "X-Forwarded-For": network };
      return server.request(contract.login, { username: "anna", password: "wrong" }, { headers });
    };
    const countChecked = async (round: number) => {
      const guesses = Array.from({ length: 20 }, (_, index) =>
        guess(`${round} ${index}`, `203.0.113.${index}`),
      );
      const codes = (await Promise.all(guesses)).map(({ code }) => code);
      return codes.filter((code) => code === accountCodes.wrongPassword).length;
    };
    expect(await countChecked(1)).toBe(10);
    later(server, 60);
    expect(await countChecked(2)).toBe(1);
  });

  it("requires no captcha from a class that signs in at the same time", async () => {
    const server = await openTestServer({ on });
    const names = Array.from({ length: 120 }, (_, index) => `pupil_${index}`);
    for (const name of names) await signUp(server, name);
    const logins = names.map((username) => server.request(contract.login, { username, password: "secret1" }));
    const codes = (await Promise.all(logins)).map(({ code }) => code);
    // The app retries after `notReady`.
    expect(new Set(codes)).toEqual(new Set([0, apiCodes.notReady]));
    const shared = Array.from({ length: 40 }, () => signIn(server, "pupil_0"));
    expect((await Promise.all(shared)).filter((login) => !login?.accessToken)).toEqual([]);
  });

  it("requires a captcha when one network tries many names at once", async () => {
    const server = await openTestServer({ on });
    const codes: number[] = [];
    for (let round = 0; round < 4; round += 1) {
      const guesses = Array.from({ length: 40 }, (_, index) =>
        server.request(contract.login, { username: `anna${round}_${index}`, password: "secret1" }),
      );
      codes.push(...(await Promise.all(guesses)).map(({ code }) => code));
    }
    expect(codes.filter((code) => code === accountCodes.captchaNeeded)).toHaveLength(60);
  });
});

it("deletes expired captchas, and the counters of login attempts after a day", async () => {
  const server = await openTestServer();
  for (let guess = 0; guess < 4; guess += 1) await signIn(server, "anna", "wrong");
  const database = withTables<AccountTables>(server.database);
  const findRowsAfter = async (hours: number) => {
    later(server, hours * 3600);
    await account.tidy?.(server.context);
    const attempts = await database.selectFrom("attempts").select("subject").execute();
    const captchas = await database.selectFrom("captchas").select("username").execute();
    return [attempts.length > 0, captchas.length > 0];
  };
  expect([await findRowsAfter(0), await findRowsAfter(23), await findRowsAfter(2)]).toEqual([
    [true, true],
    [true, false],
    [false, false],
  ]);
});
