import * as v from "valibot";
import type { claimReward } from "../../core/net/contract/economy";
import { energyProfile, levelConfig } from "../../core/net/contract/economy";
import {
  type EconomyLevel,
  economyLevel,
  economyLevels,
  levelOfXp,
  nextLevelXpOf,
} from "../../core/net/contract/economyLevels";
import { cardEnergyPrice } from "../../core/net/contract/prices";
import type { Day } from "../../core/text/days";
import { type CamelKeys, camelKeys, snakeKeys } from "../../core/text/keyCase";
import { pickLocalizedText } from "../../core/text/pickLocalizedText";
import type { Text } from "../../core/text/Text";

/**
 * What a learner has: energy that studying takes, gems for what costs extra, experience and the level it gives. Energy
 * lies in two pools, the day's own and what rewards have added for today; gems in three, of which only the last one
 * outlasts the day. All changes are plain functions from one profile to the next.
 */
export interface EnergyProfile extends Omit<CamelKeys<v.InferOutput<typeof energyProfile>>, "levelConfigs"> {
  readonly levelConfigs: readonly LevelConfig[];
}

type LevelConfig = CamelKeys<v.InferOutput<typeof levelConfig>>;

/** Out of a server's answer, or out of what the phone has kept. */
export function readEnergyProfile(parsed: v.InferOutput<typeof energyProfile>): EnergyProfile {
  return { ...camelKeys(parsed), levelConfigs: parsed.level_configs.map(camelKeys) };
}

export function parseEnergyProfile(json: unknown): EnergyProfile {
  return readEnergyProfile(v.parse(energyProfile, json));
}

export function energyProfileToJson({ levelConfigs, ...profile }: EnergyProfile): string {
  return JSON.stringify({ ...snakeKeys(profile), level_configs: levelConfigs.map(snakeKeys) });
}

/** For somebody who has never signed in. */
export function guestProfile(today: Day): EnergyProfile {
  const profile = parseEnergyProfile({ daily_base_energy: 20, current_base_capacity: 20 });
  return { ...profile, lastResetDate: today };
}

/** A change of pools changes the totals, unless it brings totals of its own. */
function withPools(profile: EnergyProfile, change: Partial<EnergyProfile>): EnergyProfile {
  const next = { ...profile, ...change };
  return {
    ...next,
    totalEnergy: change.totalEnergy ?? next.dailyBaseEnergy + next.dailyExtraEnergy,
    totalGems: change.totalGems ?? next.dailyBaseGems + next.dailyExtraGems + next.permanentGems,
  };
}

/** The profile as it is on this day: the first look at a new one fills the day's pools again. */
export function profileOn(today: Day, profile: EnergyProfile): EnergyProfile {
  if (profile.lastResetDate === today) return profile;
  const energy = dailyEnergyCapacityForLevel(profile.userLevel);
  const gems = dailyGemsForLevel(profile.userLevel);
  return withPools(profile, {
    dailyBaseEnergy: energy,
    dailyExtraEnergy: 0,
    dailyBaseGems: gems,
    dailyExtraGems: 0,
    dailyAdEnergyTimes: 0,
    adRemainTimes: 3,
    globalCardCountToday: 0,
    currentBaseCapacity: energy,
    currentGemsCapacity: gems,
    lastResetDate: today,
  });
}

const dailyEnergyCapacityForLevel = (level: number) => economyLevel(level)?.energy ?? 20;
const dailyGemsForLevel = (level: number) => economyLevel(level)?.gems ?? 0;

export const hasEnergy = ({ energyUnlimited, totalEnergy }: EnergyProfile) =>
  energyUnlimited || totalEnergy >= cardEnergyPrice;

/** As after a card was studied: today's extra energy goes first. None when there is too little. */
export function afterSpendingEnergy(profile: EnergyProfile): EnergyProfile | undefined {
  if (profile.energyUnlimited) return profile;
  if (!hasEnergy(profile)) return undefined;
  const { dailyBaseEnergy: base, dailyExtraEnergy: extra } = profile;
  return withPools(
    profile,
    extra >= cardEnergyPrice
      ? { dailyExtraEnergy: extra - cardEnergyPrice }
      : { dailyBaseEnergy: Math.max(base + extra - cardEnergyPrice, 0), dailyExtraEnergy: 0 },
  );
}

/** The gems that expire soonest go first. None when there are too few. */
export function afterSpendingGems(profile: EnergyProfile, count: number): EnergyProfile | undefined {
  if (count <= 0) return profile;
  if (profile.totalGems < count) return undefined;
  const free = Math.min(Math.max(profile.dailyBaseGems, 0), count);
  const extra = Math.min(Math.max(profile.dailyExtraGems, 0), count - free);
  return withPools(profile, {
    dailyBaseGems: profile.dailyBaseGems - free,
    dailyExtraGems: profile.dailyExtraGems - extra,
    permanentGems: profile.permanentGems - (count - free - extra),
  });
}

/** Energy for today, and experience. What level that makes, the server says; guests have none to tell them. */
export function afterGrant(profile: EnergyProfile, { energy = 0, xp = 0 }: { energy?: number; xp?: number }) {
  if (energy < 1 && xp < 1) return profile;
  const userXp = profile.userXp + Math.max(xp, 0);
  return withPools(profile, {
    dailyExtraEnergy: profile.dailyExtraEnergy + Math.max(energy, 0),
    userXp,
    ...(profile.userId === 0 && levelAt(userXp)),
  });
}

function levelAt(xp: number): Pick<EnergyProfile, "userLevel" | "nextLevelXp"> {
  const level = levelOfXp(xp);
  return { userLevel: level.level, nextLevelXp: nextLevelXpOf(level) };
}

type AdRewardResult = CamelKeys<v.InferOutput<typeof claimReward.data>>;

/** What to congratulate on. */
export type GrantedReward = Pick<AdRewardResult, "rewardEnergy" | "rewardGems" | "rewardXp">;

/** Takes over what the server says is there now. Where it says nothing, nothing changes. */
export function afterReward(
  profile: EnergyProfile,
  reward: Partial<Omit<AdRewardResult, keyof GrantedReward>>,
): EnergyProfile {
  const told = {
    dailyBaseEnergy: reward.dailyBaseEnergy,
    dailyExtraEnergy: reward.dailyExtraEnergy,
    totalEnergy: reward.totalEnergy,
    dailyBaseGems: reward.dailyBaseGems,
    dailyExtraGems: reward.dailyExtraGems,
    permanentGems: reward.permanentGems,
    totalGems: reward.totalGems,
    userXp: reward.userXp,
    userLevel: reward.userLevel,
    dailyAdEnergyTimes: reward.dailyAdEnergyTimes,
    adRemainTimes: reward.adRemainTimes,
  };
  return withPools(
    profile,
    Object.fromEntries(Object.entries(told).filter(([, value]) => typeof value === "number")),
  );
}

/** Stands in for a level that the server's list lacks. */
function knownLevelConfig({ level, minXp, energy, gems, dailyXpCap, title, battleTitle }: EconomyLevel) {
  const own = { level, minXp, baseEnergy: energy, baseGems: gems, dailyXpCap };
  return { ...camelKeys(v.parse(levelConfig, {})), ...own, title: title.zh, battleTitle: battleTitle.zh };
}

const guestLevelConfig: LevelConfig = {
  ...knownLevelConfig(economyLevels[0]!),
  level: 0,
  title: "游客探索者",
  battleTitle: "游客体验者",
  baseEnergy: 20,
  baseGems: 0,
  dailyXpCap: 50,
  remark: "游客体验模式",
  adEnergyDailyCap: 2,
  adEnergyReward: 25,
  adGemDailyCap: 0,
  adGemReward: 0,
};

export function currentLevelConfig({ levelConfigs, userLevel }: EnergyProfile): LevelConfig {
  const told = levelConfigs.find(({ level }) => level === userLevel);
  const known = economyLevel(userLevel);
  return told ?? (known ? knownLevelConfig(known) : guestLevelConfig);
}

/** The most experience that studying brings in a day. */
export function dailyXpCap({ levelConfigs, userLevel }: EnergyProfile): number {
  const config = levelConfigs.find(({ level }) => level === userLevel) ?? levelConfigs.at(-1);
  return config && config.dailyXpCap > 0 ? config.dailyXpCap : (economyLevel(userLevel)?.dailyXpCap ?? 200);
}

/** How far the learner has come from this level to the next, from 0 to 1. */
export function levelProgress(profile: EnergyProfile): number {
  const { minXp } = currentLevelConfig(profile);
  const span = Math.min(Math.max(profile.nextLevelXp - minXp, 1), 10_000_000);
  return Math.min(Math.max((profile.userXp - minXp) / span, 0), 1);
}

/** What the server calls the level, or what this app calls it. */
export function levelTitle(profile: EnergyProfile): Text {
  const config = profile.levelConfigs.find(({ level }) => level === profile.userLevel);
  const known = economyLevel(profile.userLevel)?.title ?? { zh: "学海探索者", en: "Explorer" };
  const say = (language: keyof Text) =>
    pickLocalizedText(profile.levelTitleI18n, language) ||
    profile.levelTitle ||
    pickLocalizedText(config?.titleI18n, language) ||
    config?.title ||
    known[language];
  return { zh: say("zh"), en: say("en") };
}

/** The same, for games. */
export function battleTitleForLevel({ levelConfigs, userLevel }: EnergyProfile): Text {
  const config = levelConfigs.find(({ level }) => level === userLevel);
  const known = economyLevel(userLevel)?.battleTitle ?? economyLevels[0]!.battleTitle;
  const say = (language: keyof Text) =>
    pickLocalizedText(config?.battleTitleI18n, language) || config?.battleTitle || known[language];
  return { zh: say("zh"), en: say("en") };
}
