import { beforeAll, beforeEach, expect, it, vi } from "vitest";
import { openTestServer } from "../../../server/openTestServer";
import type { CardId } from "../../core/db/ids";
import { ApiException } from "../../core/net/ApiException";
import { claimReward, fetchEnergyProfile, syncStudy } from "../../core/net/contract/economy";
import type { Container } from "../../core/state/createContainer";
import { chargeCard, rewardAnswer } from "./chargeStudy";
import { checkIn } from "./checkIn";
import { claimAdReward } from "./claimAdReward";
import { spendGems } from "./EnergyProfileNotifier";
import { makeAccount, openTestPhone } from "./openTestPhone";
import { sendReports } from "./studyReports";
import { syncFromServer } from "./syncFromServer";

const study =
  (from: number, to: number) =>
  ({ set }: Container) => {
    for (let id = from; id <= to; id += 1) {
      const cardId = id as CardId;
      set(chargeCard, cardId);
      set(rewardAnswer, { cardId, answerMs: 5000, rating: 4 });
    }
  };

/** The events of a day, in an order that empties each pool once. */
const steps: readonly [what: string, step: (app: Container) => unknown][] = [
  ["nine cards", study(1, 9)],
  ["the tenth card, which gives a point back", study(10, 10)],
  ["the same card again", study(10, 10)],
  ["the day's reward", ({ set }) => set(checkIn)],
  ["doubling it", ({ set }) => set(claimAdReward, "study_double")],
  ["a card read aloud", ({ set }) => set(spendGems, 1, "reading aloud")],
  ["all of the day's energy", study(11, 70)],
  ["a refill", ({ set }) => set(claimAdReward, "energy_replenish")],
  ["cards after the refill", study(71, 75)],
  ["more gems than there are", ({ set }) => set(spendGems, 1000, "reading aloud")],
];

// The first call starts the embedded database, which takes longer than a test may.
beforeAll(async () => void (await openTestServer()), 120_000);
beforeEach(() => {
  vi.spyOn(console, "warn").mockImplementation(() => {});
});

it.each(["after every step", "at the end of a day without a network"])(
  "has the same figures on phone and server, synchronized %s",
  async (when) => {
    const server = await openTestServer({ accessTokenSeconds: 7 * 24 * 3600 });
    await makeAccount(server, "anna");
    const phone = openTestPhone(server);
    const other = openTestPhone(server);
    await phone.signIn("anna");
    phone.network.isAway = when !== "after every step";
    for (const day of ["2026-03-10", "2026-03-11"]) {
      server.clock.set(`${day}T09:00`);
      for (const [what, step] of steps) {
        await step(phone.app);
        if (phone.network.isAway) continue;
        const shown = phone.figures();
        await phone.app.set(syncFromServer);
        expect(phone.figures(), what).toEqual(shown);
      }
    }
    const shown = phone.figures();
    phone.network.isAway = false;
    await phone.app.set(syncFromServer);
    await other.signIn("anna");
    expect([phone.figures(), other.figures()]).toEqual([shown, shown]);
  },
);

it("does not grant a day's energy twice if the date falls back, as on a journey west", async () => {
  const server = await openTestServer({ accessTokenSeconds: 7 * 24 * 3600 });
  await makeAccount(server, "anna");
  const phone = openTestPhone(server);
  await phone.signIn("anna");
  const energy = [];
  for (const [time, card] of [
    ["2026-03-11T01:00", 1],
    ["2026-03-10T20:00", 2],
    ["2026-03-11T09:00", 3],
    ["2026-03-12T09:00", 4],
  ] as const) {
    server.clock.set(time);
    study(card, card)(phone.app);
    const shown = phone.figures();
    await phone.app.set(syncFromServer);
    expect(phone.figures()).toEqual(shown);
    energy.push(shown.totalEnergy);
  }
  expect(energy).toEqual([49, 48, 47, 49]);
});

it("refills the energy at midnight, even if a slow response makes the phone a few seconds late", async () => {
  const server = await openTestServer({ accessTokenSeconds: 7 * 24 * 3600 });
  await makeAccount(server, "anna");
  const phone = openTestPhone(server);
  await phone.signIn("anna");
  study(1, 1)(phone.app);
  const { request } = server;
  server.request = async (...parts) => {
    const response = await request(...parts);
    server.clock.set(server.clock.now() + 3000);
    return response;
  };
  server.clock.set("2026-03-10T23:59:40");
  await phone.app.set(syncFromServer);
  server.clock.set("2026-03-11T00:00:01");
  await phone.app.set(syncFromServer);
  expect(phone.figures().totalEnergy).toBe(50);
});

it("shows the right energy after a reward while the response to a study report is missing", async () => {
  const server = await openTestServer();
  await makeAccount(server, "anna");
  const phone = openTestPhone(server);
  await phone.signIn("anna");
  phone.network.unanswered = [syncStudy, fetchEnergyProfile];
  study(1, 1)(phone.app);
  await phone.app.set(sendReports);
  await phone.app.set(claimAdReward, "energy_replenish");
  const shown = phone.figures();
  expect(shown.totalEnergy).toBe(69);
  phone.network.unanswered = [];
  await phone.app.set(syncFromServer);
  expect(phone.figures()).toEqual(shown);
});

it("grants the reward for a game once, even if the response is lost and the phone retries", async () => {
  const server = await openTestServer();
  await makeAccount(server, "anna");
  const phone = openTestPhone(server);
  await phone.signIn("anna");
  phone.network.unanswered = [claimReward];
  await expect(phone.app.set(claimAdReward, "game_double", "room-0001")).rejects.toBeInstanceOf(ApiException);
  phone.network.unanswered = [];
  await phone.app.set(claimAdReward, "game_double", "room-0001");
  await phone.app.set(syncFromServer);
  expect(phone.figures()).toMatchObject({ totalEnergy: 52, totalGems: 13, userXp: 20 });
});

it("applies the daily limit for doubled rewards offline, including those from another phone", async () => {
  const server = await openTestServer();
  await makeAccount(server, "anna");
  const phones = [openTestPhone(server), openTestPhone(server)] as const;
  for (const phone of phones) {
    await phone.signIn("anna");
    for (const _time of [1, 2]) await phone.app.set(claimAdReward, "study_double");
  }
  const [, { app, network }] = phones;
  network.isAway = true;
  await app.set(claimAdReward, "study_double");
  await expect(app.set(claimAdReward, "study_double")).rejects.toBeInstanceOf(ApiException);
});
