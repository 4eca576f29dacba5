import { beforeAll, beforeEach, describe, expect, it, vi } from "vitest";
import { provideDatabase } from "../../core/db/appDatabaseProvider";
import type { AppDatabase } from "../../core/db/engine/AppDatabase";
import { type CardId, defaultDeckId } from "../../core/db/ids";
import { openTestCollection } from "../../core/db/setup/openTestCollection";
import type { ApiClient } from "../../core/net/ApiClient";
import { ApiException, networkErrorCodes } from "../../core/net/ApiException";
import { AuthNotifier, logIn } from "../../core/net/AuthNotifier";
import type { AuthRepository } from "../../core/net/AuthRepository";
import { apiClientProvider, authRepositoryProvider } from "../../core/net/apiClientProvider";
import { claimReward, fetchEnergyProfile, syncStudy } from "../../core/net/contract/economy";
import { type Container, createContainer } from "../../core/state/createContainer";
import { currentTabIndexProvider, gameTab } from "../../core/state/currentTabIndexProvider";
import { clockProvider, preferenceStoreProvider } from "../../core/state/services";
import { Navigator } from "../../core/ui/navigator/Navigator";
import { navigatorProvider } from "../../core/ui/navigator/navigatorProvider";
import { fixedClock } from "../../platform/Clock";
import { memoryPreferenceStore } from "../../platform/PreferenceStore";
import { addTestCards } from "../schedule/addTestCards";
import { StudyLimitsNotifier } from "../schedule/StudyLimits";
import { AppClock, appClockProvider } from "./AppClock";
import { chargeMissedStudy } from "./chargeStudy";
import { checkIn } from "./checkIn";
import { claimAdReward } from "./claimAdReward";
import { createStudyEnergyGuard } from "./createStudyEnergyGuard";
import { DailyStudyTrackerNotifier } from "./DailyStudyTracker";
import { EnergyProfileNotifier, presentProfile, spendGems } from "./EnergyProfileNotifier";
import { grantReward } from "./grantReward";
import { shortageDialogs } from "./shortageDialogs";
import { sendReports } from "./studyReports";
import { syncFromServer } from "./syncFromServer";

const uids: Record<string, number> = { anna: 4, ben: 5 };

let database: AppDatabase;
const store = memoryPreferenceStore();
const device = fixedClock("2026-03-09T21:00:00");
/** The fake server, and the reports that it has received. */
let server: {
  isAway: boolean;
  /** The error code of requests while it is away. */
  failure?: number;
  /** If set, the server refuses reports with this message. */
  refusal?: string;
  /** Whether reports are counted, but their responses are lost. */
  losesResponses?: boolean;
  reports: Record<string, unknown>[];
  energy: number;
  /** More of the account's profile. */
  profile?: object;
  /** Runs while the response is on its way. */
  meanwhile?: () => unknown;
};

const client = {
  async call({ path }: { path: string }, request: Record<string, unknown>) {
    if (server.isAway) throw new ApiException(server.failure ?? networkErrorCodes.noConnection, "no network");
    if (path === syncStudy.path && server.refusal) throw new ApiException(400, server.refusal);
    if (path === syncStudy.path) server.reports.push(request);
    if (path === syncStudy.path && server.losesResponses)
      throw new ApiException(networkErrorCodes.timeout, "no answer");
    if (path === claimReward.path)
      return { reward_energy: 20, daily_base_energy: server.energy, daily_extra_energy: 20 };
    if (path !== fetchEnergyProfile.path) return undefined;
    const spent = server.reports.reduce((sum, { energy_consumed }) => sum + Number(energy_consumed), 0);
    await server.meanwhile?.();
    const energy = server.energy - spent;
    return { ...snakeProfile, daily_base_energy: energy, total_energy: energy, ...server.profile };
  },
} as unknown as ApiClient;
const snakeProfile = {
  ...{
    user_id: 4,
    user_level: 1,
    user_xp: 0,
    daily_extra_energy: 0,
    daily_base_gems: 10,
    daily_extra_gems: 0,
  },
  ...{
    permanent_gems: 0,
    total_gems: 10,
    last_reset_date: "2026-03-08",
    server_now_ms: 0,
    level_configs: [],
  },
};

function openApp(): Container {
  const navigator = new Navigator(() => null);
  return createContainer([
    provideDatabase(database),
    preferenceStoreProvider.provide(store),
    clockProvider.provide(device),
    appClockProvider.provide(new AppClock({ store, device, steadyNow: () => 0 })),
    apiClientProvider.provide(client),
    authRepositoryProvider.provide({
      login: async ({ username }: { username: string }) => ({
        accessToken: `a.${btoa(JSON.stringify({ uid: uids[username] }))}.c`,
        username,
        isGuest: false,
      }),
    } as unknown as AuthRepository),
    navigatorProvider.provide(navigator),
  ]);
}

// Home prefetches them as well.
beforeAll(shortageDialogs);

beforeEach(async () => {
  database = await openTestCollection();
  for (const key of [
    "study_limit_global_new",
    "energy_profile_local_cache",
    "energy_profile_reset_date",
    "energy_unsent_study",
    "daily_study_tracker",
    "app_clock_server_ms",
  ])
    store.remove(key);
  device.set("2026-03-09T21:00:00");
  server = { isAway: false, reports: [], energy: 50 };
  vi.spyOn(console, "warn").mockImplementation(() => {});
});

const study = (app: Container, id: number, { queue = 0, isExtra = false } = {}) =>
  createStudyEnergyGuard(app).checkBeforeStudy({
    card: { id: id as CardId, did: defaultDeckId, queue },
    isExtra,
  });
const energyOf = (app: Container) => presentProfile(app.get).totalEnergy;

it("charges each card once a day, and gives a point back for every ten", async () => {
  const app = openApp();
  for (const id of [1, 1, 2, 3, 4, 5, 6, 7, 8, 9]) expect(await study(app, id)).toBe(true);
  expect(energyOf(app)).toBe(20 - 9);
  await study(app, 10);
  expect(energyOf(app)).toBe(20 - 10 + 1);
  expect(energyOf(openApp())).toBe(11);
});

it("offers a refill when no energy is left, and lets a guest continue after it", async () => {
  const app = openApp();
  app.set(EnergyProfileNotifier, { ...presentProfile(app.get), dailyBaseEnergy: 0, totalEnergy: 0 });
  const check = study(app, 1);
  await vi.waitFor(() => expect(app.get(navigatorProvider).getLayers()).toHaveLength(1));
  await app.set(claimAdReward, "energy_replenish");
  app.get(navigatorProvider).back(true);
  expect(await check).toBe(true);
  expect(energyOf(app)).toBe(19);
  expect(presentProfile(app.get).adRemainTimes).toBe(2);
});

it("has the same daily limit for doubled rewards for guests as for accounts", async () => {
  const app = openApp();
  for (let time = 1; time <= 5; time += 1) await app.set(claimAdReward, "study_double");
  await expect(openApp().set(claimAdReward, "study_double")).rejects.toBeInstanceOf(ApiException);
  device.set("2026-03-10T07:00:00");
  await openApp().set(claimAdReward, "study_double");
});

it("charges answers from right before a crash, once", async () => {
  const log = (id: number, isExtra = false) => ({
    reviews: [{ at: `2026-03-09T20:0${id}:00`, type: 0, isExtra }],
  });
  // The last answer was given in a game.
  await addTestCards(database, [log(1), log(2), log(3), log(4, true)]);
  await study(openApp(), 1);
  const app = openApp();
  await app.set(chargeMissedStudy);
  await app.set(chargeMissedStudy);
  expect(energyOf(app)).toBe(20 - 3);
});

it("does not charge an evening again on the next day if the phone's clock is ahead", async () => {
  const evening = openApp();
  evening.get(appClockProvider).recordServerTime(device.now() - 4 * 3600_000);
  device.set("2026-03-10T00:30:00");
  await addTestCards(database, [{ reviews: [{ at: "2026-03-10T00:30:00", type: 0 }] }]);
  await study(evening, 1);
  device.set("2026-03-10T12:00:00");
  const morning = openApp();
  await morning.set(chargeMissedStudy);
  expect(energyOf(morning)).toBe(50);
});

it("does not charge answers again every day after the phone's clock was a month ahead", async () => {
  await addTestCards(database, [{ reviews: [{ at: "2026-04-09T20:00:00", type: 0 }] }]);
  const app = openApp();
  await app.set(chargeMissedStudy);
  expect(energyOf(app)).toBe(20);
});

describe("the daily limits", () => {
  const dialog = (app: Container) => app.get(navigatorProvider).getLayers();

  it("stop a new card, but no card in its learning steps and none in extra study", async () => {
    const app = openApp();
    await addTestCards(database, [{ queue: 1, reviews: [{ at: "2026-03-09T20:00:00", type: 0 }] }]);
    app.set(StudyLimitsNotifier, { ...app.get(StudyLimitsNotifier), globalNewLimit: 1 });
    expect(await study(app, 2, { queue: 2 })).toBe(true);
    expect(await study(app, 3, { queue: 1 })).toBe(true);
    expect(await study(app, 4, { isExtra: true })).toBe(true);
    const check = study(app, 5);
    await vi.waitFor(() => expect(dialog(app)).toHaveLength(1));
    app.get(navigatorProvider).back();
    expect(await check).toBe(false);
    const secondCheck = study(app, 5);
    await vi.waitFor(() => expect(dialog(app)).toHaveLength(2));
    app.get(navigatorProvider).back("games");
    expect(await secondCheck).toBe(false);
    expect(app.get(currentTabIndexProvider)).toBe(gameTab);
    expect(energyOf(app)).toBe(17);

    // The app notices the new day, even if it was left open overnight.
    device.set("2026-03-10T07:00:00");
    expect(await study(app, 5)).toBe(true);
    expect(energyOf(app)).toBe(49);
    expect(app.set(spendGems, 8, "test")).toBe(true);
  });
});

describe("signed in", () => {
  async function signIn(username = "anna") {
    const app = openApp();
    await app.set(logIn, { username, password: "secret" });
    expect(app.get(AuthNotifier).user).toBeDefined();
    return app;
  }

  it("reports offline study once, before it applies the server's figures", async () => {
    const app = await signIn();
    await app.set(syncFromServer);
    server.isAway = true;
    for (const id of [1, 2, 3]) await study(app, id);
    createStudyEnergyGuard(app).awardAnswerXp({ cardId: 3 as CardId, answerMs: 1200, rating: 4 });
    await app.set(syncFromServer);
    expect(energyOf(app)).toBe(47);

    server.isAway = false;
    const restarted = await signIn();
    await restarted.set(syncFromServer);
    await restarted.set(syncFromServer);
    expect(server.reports.reduce((sum, { study_count }) => sum + Number(study_count), 0)).toBe(3);
    expect(server.reports.reduce((sum, { study_xp }) => sum + Number(study_xp), 0)).toBe(5);
    expect(new Set(server.reports.map(({ request_id }) => request_id)).size).toBe(server.reports.length);
    expect(energyOf(restarted)).toBe(47);
  });

  it("keeps a report that is refused because of its signature", async () => {
    const app = await signIn();
    server.refusal = "请求签名无效，请更新应用后重试";
    await study(app, 1);
    await app.set(syncFromServer);

    server.refusal = undefined;
    await app.set(syncFromServer);
    expect(server.reports).toMatchObject([{ study_count: 1 }]);
  });

  it("uses the server's figures for today, even if the server's date is still yesterday", async () => {
    const app = await signIn();
    server.energy = 12;
    await app.set(syncFromServer);
    await study(app, 1);
    expect(energyOf(app)).toBe(11);
  });

  it.each([
    ["offline", networkErrorCodes.noConnection],
    ["behind the login page of a hotel's Wi-Fi", networkErrorCodes.invalidResponse],
  ])("reports what was earned and spent %s", async (_where, failure) => {
    const app = await signIn();
    await app.set(syncFromServer);
    Object.assign(server, { isAway: true, failure });
    app.set(checkIn);
    app.set(checkIn);
    await app.set(claimAdReward, "study_double");
    app.set(spendGems, 1, "reading aloud");
    expect(presentProfile(app.get)).toMatchObject({ totalEnergy: 60, totalGems: 9, userXp: 60 });
    await app.set(syncFromServer);

    server.isAway = false;
    const restarted = await signIn();
    await restarted.set(syncFromServer);
    expect(server.reports.filter(({ checked_in }) => checked_in)).toHaveLength(1);
    expect(server.reports.reduce((sum, { gems_spent }) => sum + Number(gems_spent), 0)).toBe(1);
    expect(server.reports.flatMap(({ claims }) => claims)).toEqual([
      { ad_placement_id: "study_double", request_id: expect.any(String) },
    ]);
  });

  it("retries if the network returns during a failing attempt", async () => {
    const app = await signIn();
    await app.set(syncFromServer);
    server.isAway = true;
    app.set(checkIn);
    server.isAway = false;
    await app.set(syncFromServer);
    expect(server.reports).toHaveLength(1);
  });

  it("does not charge energy twice if the response to a report is lost", async () => {
    const app = await signIn();
    await app.set(syncFromServer);
    server.losesResponses = true;
    await study(app, 1);
    await vi.waitFor(() => expect(server.reports).toHaveLength(1));
    await app.set(syncFromServer);
    expect(energyOf(app)).toBe(49);
  });

  it("keeps what was earned during a sync", async () => {
    const app = await signIn();
    server.meanwhile = () => {
      server.isAway = true;
      app.set(checkIn);
      app.set(spendGems, 2, "reading aloud");
    };
    await app.set(syncFromServer);
    expect(presentProfile(app.get)).toMatchObject({ totalEnergy: 55, totalGems: 8, userXp: 30 });
  });

  it.each([
    ["2026-03-09", false],
    ["2026-03-10", true],
  ])("grants the reward of 9 March after that of %s on another phone: %s", async (day, isGranted) => {
    const app = await signIn();
    server.profile = { checked_in: true, last_reset_date: day };
    await app.set(syncFromServer);
    expect(app.set(checkIn)).toBe(isGranted);
  });

  it("keeps what was studied and reported during a sync", async () => {
    const app = await signIn();
    server.meanwhile = async () => {
      server.meanwhile = undefined;
      await study(app, 1);
      await app.set(sendReports);
    };
    await app.set(syncFromServer);
    expect(energyOf(app)).toBe(49);
  });

  it("moves what a guest has studied and earned to the first account, and to no other", async () => {
    device.set("2026-03-08T21:00:00");
    await study(openApp(), 2);
    device.set("2026-03-09T21:00:00");
    const guest = openApp();
    await addTestCards(database, [{ reviews: [{ at: "2026-03-09T20:00:00", type: 0 }] }]);
    await study(guest, 1);
    expect([guest.set(checkIn), guest.set(checkIn)]).toEqual([true, false]);
    await guest.set(claimAdReward, "study_double");

    const first = await signIn();
    await first.set(syncFromServer);
    expect(server.reports).toMatchObject([
      { date: "2026-03-08", study_count: 1, energy_consumed: 0 },
      { date: "2026-03-09", study_count: 1, energy_consumed: 0, checked_in: true, claims: [{}] },
    ]);
    expect(first.get(DailyStudyTrackerNotifier).studiedCardIds).toEqual(new Set([1]));
    expect(first.set(checkIn)).toBe(false);

    const second = await signIn("ben");
    await second.set(syncFromServer);
    await second.set(chargeMissedStudy);
    expect(server.reports).toHaveLength(2);
    expect(second.get(DailyStudyTrackerNotifier).studiedCardIds).toEqual(new Set());
    expect([second.set(checkIn), second.set(checkIn)]).toEqual([true, false]);
  });

  it("reports study only after it is stored on the phone, and shows it next to a claimed reward", async () => {
    const app = await signIn();
    await app.set(syncFromServer);
    let save = () => {};
    const saved = vi.spyOn(store, "saved").mockReturnValue(new Promise<void>((resolve) => (save = resolve)));
    await study(app, 1);
    await app.set(claimAdReward, "energy_replenish");
    expect([energyOf(app), server.reports]).toEqual([69, []]);
    save();
    await vi.waitFor(() => expect(server.reports).toHaveLength(1));
    saved.mockRestore();
  });

  it("fetches the name of a new level as soon as it is reached", async () => {
    const app = await signIn();
    await app.set(syncFromServer);
    server.profile = { user_level: 2, user_xp: 105, level_title: "Two" };
    app.set(grantReward, { xp: 105, reason: "test" });
    await vi.waitFor(() =>
      expect(presentProfile(app.get)).toMatchObject({ userLevel: 2, levelTitle: "Two" }),
    );
  });

  it("grants a refill on the phone if the server cannot be reached", async () => {
    const app = await signIn();
    await app.set(syncFromServer);
    server.isAway = true;
    await app.set(claimAdReward, "energy_replenish");
    expect(energyOf(app)).toBe(70);
    await expect(app.set(claimAdReward, "gem_replenish")).rejects.toBeInstanceOf(ApiException);
  });
});
