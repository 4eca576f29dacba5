import { beforeAll, beforeEach, expect, it, vi } from "vitest";
import { openTestServer, type TestServer } from "../../../server/openTestServer";
import type { CardId } from "../../core/db/ids";
import { ApiException } from "../../core/net/ApiException";
import { apiClientProvider } from "../../core/net/apiClientProvider";
import { claimReward, daysOfGuest, syncStudy } from "../../core/net/contract/economy";
import type { Container } from "../../core/state/createContainer";
import { addDays, type Day } from "../../core/text/days";
import { chargeCard, rewardAnswer } from "./chargeStudy";
import { checkIn } from "./checkIn";
import { claimAdReward } from "./claimAdReward";
import { economyDay } from "./economyDay";
import { makeAccount, openTestPhone } from "./openTestPhone";
import { syncFromServer } from "./syncFromServer";

const firstDay = "2026-03-10" as Day;

type StudyDay = (app: Container) => Promise<void>;

const answers =
  (max: number): StudyDay =>
  async (app) => {
    for (let id = 1; id <= max; id += 1) {
      const cardId = id as CardId;
      app.set(chargeCard, cardId);
      if (!app.set(rewardAnswer, { cardId, answerMs: 5000, rating: 4 })) return;
    }
  };

const diligent: StudyDay = async (app) => {
  await answers(40)(app);
  app.set(checkIn);
};

/** Earns everything that one day allows. */
const tireless: StudyDay = async (app) => {
  app.set(checkIn);
  for (let time = 1; time <= 5; time += 1) await app.set(claimAdReward, "study_double");
  await answers(Number.POSITIVE_INFINITY)(app);
};

const rest: StudyDay = async () => {};

async function studyFor(server: TestServer, app: Container, days: readonly StudyDay[]) {
  for (const [index, study] of days.entries()) {
    server.clock.set(`${addDays(firstDay, index)}T09:00`);
    await study(app);
  }
}

const days = (count: number, study: StudyDay) => Array.from({ length: count }, () => study);

// The first call starts the embedded database, which takes longer than a test may.
beforeAll(async () => void (await openTestServer()), 120_000);
beforeEach(() => {
  vi.spyOn(console, "warn").mockImplementation(() => {});
});

it.each([
  { history: "one card", studied: days(1, answers(1)) },
  { history: "a day in which levels were reached", studied: days(1, tireless) },
  { history: "ten diligent days", studied: days(10, diligent) },
  {
    history: "ten diligent days, and four without study",
    studied: [...days(10, diligent), ...days(4, rest)],
  },
  { history: "earning as much as possible on every day that counts", studied: days(daysOfGuest, tireless) },
  { history: "many quiet days", studied: days(70, answers(10)) },
])("keeps a guest's energy, gems and experience at registration, after $history", async ({ studied }) => {
  const server = await openTestServer();
  const { app, figures, signIn, signOut } = openTestPhone(server);
  await studyFor(server, app, studied);
  const before = figures();
  expect(before.userXp).toBeGreaterThan(0);

  await makeAccount(server, "anna");
  await signIn("anna");
  const after = figures();
  expect(after).toMatchObject({ userXp: before.userXp, userLevel: before.userLevel });
  expect(after.totalEnergy).toBeGreaterThanOrEqual(before.totalEnergy);
  expect(after.totalGems).toBeGreaterThanOrEqual(before.totalGems);

  await signOut();
  await signIn("anna");
  expect(figures()).toEqual(after);
  await signOut();
  await makeAccount(server, "ben");
  await signIn("ben");
  expect(figures()).toMatchObject({ userXp: 0, userLevel: 1 });
});

it("limits the experience that a phone can report for a guest", async () => {
  const server = await openTestServer();
  const { app, figures } = openTestPhone(server);
  await studyFor(server, app, days(daysOfGuest, tireless));
  await makeAccount(server, "anna");
  const liar = openTestPhone(server);
  await liar.signIn("anna");
  const date = economyDay(liar.app.get);
  const report = { date, study_count: 0, energy_consumed: 0, guest_xp: 1e9 };
  for (const _again of [1, 2]) await liar.app.get(apiClientProvider).call(syncStudy, report);
  await liar.app.set(syncFromServer);
  expect(liar.figures()).toMatchObject({ userXp: figures().userXp, userLevel: figures().userLevel });
});

it("adds study from after a logout to an existing account, once", async () => {
  const server = await openTestServer();
  const { app, figures, signIn, signOut } = openTestPhone(server);
  await makeAccount(server, "anna");
  await signIn("anna");
  await diligent(app);
  await signOut();
  await studyFor(server, app, [rest, ...days(3, diligent)]);
  expect(figures().userXp).toBe(3 * 230);
  for (const _again of [1, 2]) {
    await signIn("anna");
    expect(figures().userXp).toBe(4 * 230);
    await signOut();
  }
});

it("does not pass on an account's figures if a response arrives after its logout", async () => {
  const server = await openTestServer();
  const { app, figures, signIn, signOut } = openTestPhone(server);
  await makeAccount(server, "anna");
  await signIn("anna");
  await diligent(app);
  await app.set(syncFromServer);
  const claim = app.set(claimAdReward, "gem_replenish");
  await signOut();
  const ofGuest = figures();
  await claim;
  expect(figures()).toEqual(ofGuest);

  await makeAccount(server, "ben");
  await signIn("ben");
  expect(figures()).toMatchObject({ userXp: 0, userLevel: 1 });
});

it("does not grant a reward to a guest because its response is lost after an account's logout", async () => {
  const server = await openTestServer();
  const { app, network, figures, signIn, signOut } = openTestPhone(server);
  await makeAccount(server, "anna");
  await signIn("anna");
  network.unanswered = [claimReward];
  const claim = app.set(claimAdReward, "energy_replenish");
  await signOut();
  const ofGuest = figures();
  await expect(claim).rejects.toBeInstanceOf(ApiException);
  expect(figures()).toEqual(ofGuest);
});

it("keeps a guest's experience if the server cannot be reached after the login", async () => {
  const server = await openTestServer();
  const { app, figures, network, signIn } = openTestPhone(server);
  await studyFor(server, app, days(10, diligent));
  await makeAccount(server, "anna");
  network.isAway = true;
  await signIn("anna");
  await app.set(rewardAnswer, { cardId: 50 as CardId, answerMs: 5000, rating: 4 });
  const offline = figures();
  expect(offline).toMatchObject({ userXp: 2305, userLevel: 5 });
  network.isAway = false;
  await app.set(syncFromServer);
  expect(figures()).toMatchObject({ userXp: 2305, userLevel: 5 });
});
