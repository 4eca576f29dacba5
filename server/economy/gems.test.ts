import { describe, expect, it } from "vitest";
import { login, register } from "../../src/core/net/contract/account";
import { economyCodes, fetchEnergyProfile } from "../../src/core/net/contract/economy";
import { withTables } from "../database/openDatabase";
import { openTestServer, type TestDatabase, testDatabases } from "../openTestServer";
import { chargeGems, type Payment, releaseGems, reserveGems } from "./gems";
import { type EconomyTransaction, lockBalance } from "./lockBalance";
import type { EconomyTables } from "./tables";

/** Registers a learner, who begins with ten gems. */
async function openPurse(on: TestDatabase) {
  const server = await openTestServer({
    on,
    accessTokenSeconds: 7 * 24 * 3600,
  });
  const anna = { username: "anna", password: "secret1" };
  await server.request(register, {
    ...anna,
    re_password: anna.password,
    device_id: "1",
    device_name: "1",
    os_type: "android",
  });
  const { accessToken: as } = (await server.request(login, anna)).data;
  const date = "2026-03-10";
  const profile = async (on = date) => (await server.request(fetchEnergyProfile, { date: on }, { as })).data;
  const accountId = Number((await profile()).user_id);
  const act =
    (action: (transaction: EconomyTransaction, payment: Payment) => Promise<void>) =>
    (gems: number, requestId: string, on = date) =>
      withTables<EconomyTables>(server.database)
        .transaction()
        .execute((transaction) =>
          action(transaction, { accountId, requestId, gems, date: on, now: server.clock.now() }),
        );
  return {
    clock: server.clock,
    reserve: act(reserveGems),
    charge: act(chargeGems),
    release: act(releaseGems),
    /** Reads the account without storing anything. */
    look: () =>
      withTables<EconomyTables>(server.database)
        .transaction()
        .execute((transaction) => lockBalance(transaction, { accountId, date, now: server.clock.now() })),
    gems: async (on?: string) => (await profile(on)).total_gems,
  };
}

describe.each(testDatabases)("on the %s database", (on) => {
  it("charges each request once, and releases only reserved gems", async () => {
    const { reserve, charge, release, gems } = await openPurse(on);
    await Promise.all(["answer-1", "answer-1", "answer-2"].map((request) => reserve(4, request)));
    expect(await gems()).toBe(2);
    await expect(reserve(4, "answer-3")).rejects.toMatchObject({ code: economyCodes.tooFewGems });
    await charge(4, "answer-1");
    for (const request of ["answer-1", "answer-2", "answer-2"]) await release(4, request);
    expect(await gems()).toBe(6);
    await charge(4, "answer-1");
    await charge(5, "at-once-1");
    expect(await gems()).toBe(1);
  });

  it("charges less than was reserved, once, and refunds the rest", async () => {
    const { reserve, charge, gems } = await openPurse(on);
    await reserve(6, "match");
    for (const _again of [1, 2]) await charge(2, "match");
    expect(await gems()).toBe(8);
  });

  it("releases reserved gems after five minutes, but not into the pool of another day", async () => {
    const { clock, reserve, charge, gems, look } = await openPurse(on);
    await reserve(4, "answer-1");
    clock.set("2026-03-10T09:04");
    expect(await gems()).toBe(6);
    clock.set("2026-03-10T09:06");
    await look();
    expect(await gems()).toBe(10);
    await charge(4, "answer-1");
    await reserve(3, "answer-2");
    clock.set("2026-03-11T09:00");
    expect(await gems("2026-03-11")).toBe(10);
  });

  it("has no gems of past days on which the learner did not use the app", async () => {
    const { clock, charge, gems } = await openPurse(on);
    clock.set("2026-03-17T08:00");
    const found = [];
    for (const day of ["2026-03-11", "2026-03-12", "2026-03-14"]) {
      found.push(await gems(day));
      await charge(found.at(-1)!, `answer-${day}`, day);
    }
    expect(found).toEqual([10, 0, 0]);
    expect(await gems("2026-03-17")).toBe(10);
  });
});
