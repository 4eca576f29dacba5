import { sql } from "kysely";
import { describe, expect, it } from "vitest";
import { login, register } from "../../src/core/net/contract/account";
import * as contract from "../../src/core/net/contract/economy";
import { economyCodes } from "../../src/core/net/contract/economy";
import type { RewardPlacement } from "../../src/core/net/contract/rewards";
import { openTestServer, type TestServer, testDatabases } from "../openTestServer";

const today = "2026-03-10";

async function signIn(server: TestServer, username = "anna") {
  const person = { username, password: "secret1" };
  await server.request(register, {
    ...person,
    re_password: "secret1",
    device_id: "1",
    device_name: "1",
    os_type: "android",
  });
  const { accessToken: as } = (await server.request(login, person)).data;
  const report = { date: today, study_count: 1, energy_consumed: 1 };
  return {
    profile: async (date = today) =>
      (await server.request(contract.fetchEnergyProfile, { date }, { as })).data as Record<string, unknown>,
    study: async (change: object) =>
      (await server.request(contract.syncStudy, { ...report, ...change }, { as })).code,
    claim: (placement: RewardPlacement, request_id?: string) =>
      server.request(contract.claimReward, { ad_placement_id: placement, date: today, request_id }, { as }),
  };
}

describe.each(testDatabases)("on the %s database", (on) => {
  it("has one balance per learner, which all their phones share", async () => {
    const server = await openTestServer({ on });
    const [anna, ben] = [await signIn(server), await signIn(server, "ben")];
    expect(await anna.profile()).toMatchObject({
      total_energy: 50,
      total_gems: 10,
      user_level: 1,
      user_xp: 0,
    });
    await anna.study({ study_count: 3, energy_consumed: 3, study_xp: 12 });
    const other = await signIn(server);
    expect(await other.profile()).toMatchObject({
      total_energy: 47,
      user_xp: 12,
      global_card_count_today: 3,
    });
    expect(await ben.profile()).toMatchObject({ total_energy: 50, user_xp: 0 });
  });

  it("counts a report or a claim once, even if it arrives several times", async () => {
    const anna = await signIn(await openTestServer({ on }));
    await Promise.all(
      [1, 2, 3].map(() => anna.study({ energy_consumed: 5, study_xp: 5, request_id: "report-1" })),
    );
    await Promise.all([1, 2].map(() => anna.claim("energy_replenish", "claim-001")));
    expect(await anna.profile()).toMatchObject({ total_energy: 65, user_xp: 5, ad_remain_times: 2 });
  });

  it("counts a delayed report once that arrives again after the next one", async () => {
    const server = await openTestServer({ on });
    const [phone, other] = [await signIn(server), await signIn(server)];
    for (const number of [7, 8, 7]) await phone.study({ request_id: `report-${number}`, number });
    await other.study({ request_id: "report-1", number: 1 });
    expect(await phone.profile()).toMatchObject({ global_card_count_today: 3 });
  });

  it("stores only the last report of each phone, and recognizes it after another login", async () => {
    const server = await openTestServer({ on });
    const [phone, other] = [await signIn(server), await signIn(server)];
    for (const request_id of ["report-1", "report-2", "report-3"]) await phone.study({ request_id });
    await other.study({ request_id: "report-4" });
    const again = await signIn(server);
    await again.study({ request_id: "report-3" });
    expect(await again.profile()).toMatchObject({ global_card_count_today: 4 });
    const { rows } = await sql`SELECT request_id FROM economy_reports ORDER BY login_id`.execute(
      server.database,
    );
    expect(rows).toEqual([{ request_id: "report-3" }, { request_id: "report-4" }]);
  });

  it("grants XP and rewards up to their daily caps", async () => {
    const anna = await signIn(await openTestServer({ on }));
    // The first report reaches level 2, which has a daily cap of 260 XP.
    for (const study_xp of [150, 150]) await anna.study({ study_xp });
    expect(await anna.profile()).toMatchObject({ user_xp: 260, user_level: 2 });
    const codes = [];
    for (const _time of [1, 2, 3, 4]) codes.push((await anna.claim("gem_replenish")).code);
    expect(codes).toEqual([0, 0, 0, economyCodes.dailyCap]);
    expect(await anna.profile()).toMatchObject({ total_gems: 25, ad_remain_times: 3 });
  });

  it("refills the pools on the learner's next day, and counts late reports for their own day", async () => {
    const server = await openTestServer({ on });
    server.clock.set("2026-03-10T12:00Z");
    const anna = await signIn(server);
    await anna.study({ energy_consumed: 40 });
    // In her time zone, it is already the next day. Later dates have not begun anywhere.
    expect(await anna.profile("2026-03-11")).toMatchObject({
      total_energy: 50,
      last_reset_date: "2026-03-11",
    });
    await anna.study({ energy_consumed: 9, study_xp: 7 });
    expect(await anna.profile("2026-06-01")).toMatchObject({
      total_energy: 50,
      user_xp: 7,
      last_reset_date: "2026-03-11",
    });
  });

  it("has no gems of a day that was over before the account existed", async () => {
    const server = await openTestServer({ on });
    server.clock.set("2026-03-10T18:00Z");
    const anna = await signIn(server);
    await anna.study({ date: "2026-03-09", gems_spent: 10 });
    expect(await anna.profile("2026-03-09")).toMatchObject({ total_gems: 10, last_reset_date: today });
  });

  it("refills the pools each day after the server's clock was ahead for a while", async () => {
    const server = await openTestServer({ on });
    server.clock.set("2026-04-10T12:00Z");
    const anna = await signIn(server);
    await anna.study({ energy_consumed: 40, date: "2026-04-10" });
    server.clock.set("2026-03-11T12:00Z");
    expect(await anna.profile("2026-03-11")).toMatchObject({
      total_energy: 50,
      last_reset_date: "2026-03-11",
    });
    await anna.study({ energy_consumed: 10, date: "2026-03-11" });
    expect(await anna.profile("2026-03-11")).toMatchObject({ total_energy: 40 });
  });

  it("counts once what a phone has earned and spent offline, even if it is reported late", async () => {
    const server = await openTestServer({ on });
    server.clock.set("2026-03-08T09:00");
    await signIn(server);
    server.clock.set("2026-03-10T09:00");
    const anna = await signIn(server);
    const claims = [
      { ad_placement_id: "study_double", request_id: "double-1" },
      { ad_placement_id: "energy_replenish", request_id: "refill-1" },
    ];
    // The response to this claim was lost, so the phone has granted the reward, too.
    await anna.claim("energy_replenish", "refill-1");
    const earned = { energy_consumed: 9, gems_spent: 3, checked_in: true, claims };
    for (const request_id of ["report-1", "report-1"]) await anna.study({ ...earned, request_id });
    // Another phone has checked in as well.
    await anna.study({ checked_in: true, energy_consumed: 0, request_id: "report-2" });
    const today = { total_energy: 50 + 20 + 5 + 5 - 9, total_gems: 7, user_xp: 60, checked_in: true };
    expect(await anna.profile()).toMatchObject(today);
    const late = { ...earned, claims: [], date: "2026-03-08", request_id: "report-3" };
    await anna.study(late);
    expect(await anna.profile()).toMatchObject({ ...today, user_xp: 90 });
    // The account did not exist yet, in any time zone.
    await anna.study({ ...earned, date: "2026-03-06", study_xp: 200, request_id: "report-4" });
    expect(await anna.profile()).toMatchObject({ ...today, user_xp: 90 });
    await anna.study({ gems_spent: 100, energy_consumed: 0 });
    expect(await anna.profile()).toMatchObject({ total_gems: 0 });
  });

  it("raises an account to the XP of its guest, with the daily pools of that level", async () => {
    const server = await openTestServer({ on });
    const anna = await signIn(server);
    await anna.study({ study_xp: 150, energy_consumed: 30, guest_xp: 2300 });
    const figures = { user_level: 5, user_xp: 2300, total_energy: 60, total_gems: 22 };
    expect(await anna.profile()).toMatchObject(figures);
    await anna.study({ energy_consumed: 0, guest_xp: 2300 });
    expect(await anna.profile()).toMatchObject(figures);
  });

  it("deletes only requests that cannot be repeated any more", async () => {
    const server = await openTestServer({ on });
    for (const [date, request_id] of [
      ["2026-03-10", "claim-001"],
      ["2026-05-10", "claim-002"],
    ] as const) {
      server.clock.set(`${date}T12:00Z`);
      const anna = await signIn(server);
      await anna.study({ date, claims: [{ ad_placement_id: "gem_replenish", request_id }] });
    }
    server.clock.set("2026-06-01T12:00Z");
    await (await signIn(server)).profile("2026-06-01");
    const { rows } = await sql`SELECT request_id FROM economy_requests`.execute(server.database);
    expect(rows).toEqual([{ request_id: "claim-002" }]);
  });

  it.each([
    { study_xp: -1 },
    { study_count: 1.5 },
    { energy_consumed: "1" },
    { date: "today" },
    { date: "2026-02-30" },
  ])("refuses %j", async (change) => {
    const anna = await signIn(await openTestServer({ on }));
    expect(await anna.study(change)).toBe(400);
  });
});
