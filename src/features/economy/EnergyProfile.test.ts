import { describe, expect, it } from "vitest";
import type { Day } from "../../core/text/days";
import {
  afterGrant,
  afterSpendingEnergy,
  afterSpendingGems,
  currentLevelConfig,
  dailyXpCap,
  type EnergyProfile,
  energyProfileToJson,
  guestProfile,
  levelProgress,
  levelTitle,
  parseEnergyProfile,
  profileOn,
  type ServerFigures,
  withServerFigures,
} from "./EnergyProfile";

const today = "2026-03-09" as Day;
const tomorrow = "2026-03-10" as Day;
const profile = (json: object = {}) => ({ ...parseEnergyProfile(json), lastResetDate: today });

it.each([
  [
    {},
    { userLevel: 1, totalEnergy: 50, totalGems: 10, adRemainTimes: 3, nextLevelXp: 100, levelConfigs: [] },
  ],
  [{ daily_ad_energy_times: 1 }, { adRemainTimes: 2 }],
  [{ daily_ad_energy_times: 5 }, { adRemainTimes: 0 }],
  [
    { user_xp: 12.9, total_energy: 7 },
    { userXp: 12, totalEnergy: 7 },
  ],
  [{ level_title_i18n: ["a"] }, { levelTitleI18n: {} }],
  [{ level_title_i18n: { zh: null } }, { levelTitleI18n: { zh: "" } }],
])("parses %j", (json, read) => expect(profile(json)).toMatchObject(read));

it("rejects values of the wrong type", () => {
  expect(() => profile({ user_level: "2" })).toThrow();
});

it("is the same after it was stored, including gems and titles", () => {
  const stored = profile({
    permanent_gems: 500,
    level_title_i18n: { en: "Seedling" },
    level_configs: [{ level: 2 }],
  });
  expect(parseEnergyProfile(JSON.parse(energyProfileToJson(stored)))).toEqual(stored);
});

describe("changes", () => {
  const pools = ({
    dailyBaseEnergy,
    dailyExtraEnergy,
    totalEnergy,
    dailyBaseGems,
    dailyExtraGems,
    permanentGems,
    totalGems,
  }: EnergyProfile) => ({
    energy: [dailyBaseEnergy, dailyExtraEnergy, totalEnergy],
    gems: [dailyBaseGems, dailyExtraGems, permanentGems, totalGems],
  });
  const energy = (base: number, extra: number) =>
    profile({ daily_base_energy: base, daily_extra_energy: extra });
  const gems = (free: number, extra: number, permanent: number) =>
    profile({ daily_base_gems: free, daily_extra_gems: extra, permanent_gems: permanent });

  it.each([
    ["today's extra energy is spent first", afterSpendingEnergy(energy(5, 2)), { energy: [5, 1, 6] }],
    ["then the daily energy", afterSpendingEnergy(energy(5, 0)), { energy: [4, 0, 4] }],
    [
      "negative extra energy from the server is settled first",
      afterSpendingEnergy(energy(3, -2)),
      { energy: [0, 0, 0] },
    ],
    ["gems that expire are spent first", afterSpendingGems(gems(1, 1, 5), 3), { gems: [0, 0, 4, 4] }],
    ["rewards add energy for today", afterGrant(energy(0, 0), { energy: 5, xp: 30 }), { energy: [0, 5, 5] }],
    [
      "a new day refills the pools and keeps permanent gems",
      profileOn(tomorrow, { ...gems(0, 3, 5), userLevel: 3 }),
      { energy: [70, 0, 70], gems: [15, 0, 5, 20] },
    ],
    [
      "values that are missing in a response stay unchanged",
      withServerFigures(energy(7, 1), { totalGems: 9 } as ServerFigures),
      { energy: [7, 1, 8], gems: [10, 0, 0, 9] },
    ],
  ])("%s", (_what, after, expected) => expect(pools(after!)).toMatchObject(expected));

  it("refuses to spend more than there is, and charges nothing if energy is unlimited", () => {
    expect(afterSpendingEnergy(energy(0, 0))).toBeUndefined();
    expect(afterSpendingGems(gems(1, 1, 5), 8)).toBeUndefined();
    const unlimited = profile({ energy_unlimited: true, daily_base_energy: 0 });
    expect(afterSpendingEnergy(unlimited)).toEqual(unlimited);
  });

  it("does not change a profile on the same day", () => {
    const used = energy(3, 0);
    expect(profileOn(today, used)).toBe(used);
  });
});

it("raises the level once there is enough experience", () => {
  const guest = afterGrant({ ...guestProfile(today), userXp: 90 }, { xp: 160 });
  expect(guest).toMatchObject({ userLevel: 2, nextLevelXp: 400 });
  expect(levelProgress(guest)).toBe(0.5);
  expect(currentLevelConfig(guest)).toMatchObject({ baseEnergy: 60, baseGems: 12 });
  const account = afterGrant(profile({ user_id: 4, user_xp: 90, level_title: "One" }), { xp: 160 });
  expect([account.userLevel, levelTitle(account).en]).toEqual([2, "Seedling"]);
});

it("uses the server's levels, or the built-in ones if they are missing", () => {
  const level_configs = [{ level: 1, daily_xp_cap: 90, min_xp: 50, title_i18n: { "zh-CN": "甲", en: "A" } }];
  expect(dailyXpCap(profile({ level_configs }))).toBe(90);
  expect(dailyXpCap(profile({ user_level: 3 }))).toBe(320);
  expect(currentLevelConfig(profile({ user_level: 0 }))).toMatchObject({
    adEnergyReward: 25,
    baseEnergy: 20,
  });
  expect(levelTitle(profile({ level_configs }))).toEqual({ zh: "甲", en: "A" });
  expect(levelTitle(profile())).toEqual({ zh: "学海探索者", en: "Explorer" });
  expect(levelProgress(profile({ level_configs, user_xp: 75 }))).toBe(0.5);
  expect(levelProgress(profile({ level_configs, user_xp: 10 }))).toBe(0);
  expect(guestProfile(today)).toMatchObject({ totalEnergy: 20, totalGems: 10 });
});
