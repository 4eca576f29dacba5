import * as v from "valibot";
import {
  afterStudy,
  energyOf,
  gemsOf,
  poolsOfNewDay,
  withoutEnergy,
  withoutGems,
  withReward,
} from "../../core/net/contract/EconomyPools";
import { type claimReward, energyProfile, levelConfig, levelConfigOf } from "../../core/net/contract/economy";
import { economyLevel, economyLevels, levelOfXp, nextLevelXpOf } from "../../core/net/contract/economyLevels";
import { cardEnergyPrice } from "../../core/net/contract/prices";
import {
  checkInReward,
  type Reward,
  type RewardPlacement,
  refillsLeft,
} from "../../core/net/contract/rewards";
import type { Day } from "../../core/text/days";
import { type CamelKeys, camelKeys, snakeKeys } from "../../core/text/keyCase";
import { pickLocalizedText } from "../../core/text/pickLocalizedText";
import type { Text } from "../../core/text/Text";
import type { StudyReport } from "./studyReports";

/**
 * A learner's energy, which pays for studying, their gems, which pay for extras, and their experience with
 * its level. Energy has two pools: the daily amount, and today's rewards. Gems have three, of which only the
 * permanent one outlasts the day. All changes are pure functions that return a new profile.
 */
export interface EnergyProfile extends Omit<CamelKeys<v.InferOutput<typeof energyProfile>>, "levelConfigs"> {
  readonly levelConfigs: readonly LevelConfig[];
}

type LevelConfig = CamelKeys<v.InferOutput<typeof levelConfig>>;

/** Converts the format that the server sends and the phone stores. */
export function readEnergyProfile(parsed: v.InferOutput<typeof energyProfile>): EnergyProfile {
  return { ...camelKeys(parsed), levelConfigs: parsed.level_configs.map(camelKeys) };
}

export function parseEnergyProfile(json: unknown): EnergyProfile {
  return readEnergyProfile(v.parse(energyProfile, json));
}

export function energyProfileToJson({ levelConfigs, ...profile }: EnergyProfile): string {
  return JSON.stringify({ ...snakeKeys(profile), level_configs: levelConfigs.map(snakeKeys) });
}

/** The profile of a guest who starts today. */
export function guestProfile(today: Day): EnergyProfile {
  const { baseEnergy } = guestLevelConfig;
  const profile = parseEnergyProfile({ daily_base_energy: baseEnergy, current_base_capacity: baseEnergy });
  return { ...profile, lastResetDate: today };
}

/** Updates totals and level. A new level clears the title, so that `levelTitle` looks up the new one. */
function withFigures(profile: EnergyProfile): EnergyProfile {
  const level = levelOfXp(profile.userXp);
  const newLevel = {
    userLevel: level.level,
    nextLevelXp: nextLevelXpOf(level),
    levelTitle: "",
    levelTitleI18n: {},
  };
  return {
    ...profile,
    totalEnergy: energyOf(profile),
    totalGems: gemsOf(profile),
    ...(level.level > profile.userLevel && newLevel),
  };
}

/** Returns the profile for this day. A new day refills the daily pools. */
export function profileOn(today: Day, profile: EnergyProfile): EnergyProfile {
  if (profile.lastResetDate === today) return profile;
  const { baseEnergy: energy, baseGems: gems } = currentLevelConfig(profile);
  return withFigures({
    ...profile,
    ...poolsOfNewDay({ energy, gems }),
    dailyAdEnergyTimes: 0,
    adRemainTimes: refillsLeft(0),
    dailyAdStudyDoubleTimes: 0,
    globalCardCountToday: 0,
    currentBaseCapacity: energy,
    currentGemsCapacity: gems,
    lastResetDate: today,
  });
}

export const hasEnergy = ({ energyUnlimited, totalEnergy }: EnergyProfile) =>
  energyUnlimited || totalEnergy >= cardEnergyPrice;

/** Returns the profile after a card was studied, or `undefined` if there is too little energy. */
export function afterSpendingEnergy(profile: EnergyProfile): EnergyProfile | undefined {
  if (profile.energyUnlimited) return profile;
  return hasEnergy(profile) ? withFigures(withoutEnergy(profile, cardEnergyPrice)) : undefined;
}

/** Returns `undefined` if there are too few gems. */
export function afterSpendingGems(profile: EnergyProfile, count: number): EnergyProfile | undefined {
  return profile.totalGems < count ? undefined : withFigures(withoutGems(profile, count));
}

export const afterGrant = (profile: EnergyProfile, reward: Partial<Reward>): EnergyProfile =>
  withFigures(withReward(profile, { energy: 0, gems: 0, xp: 0, ...reward }));

/** Counts a reward towards its daily limit. */
function withClaimCounted(profile: EnergyProfile, placement: RewardPlacement): EnergyProfile {
  const { dailyAdEnergyTimes, adRemainTimes, dailyAdStudyDoubleTimes } = profile;
  if (placement === "energy_replenish")
    return {
      ...profile,
      dailyAdEnergyTimes: dailyAdEnergyTimes + 1,
      adRemainTimes: Math.max(0, adRemainTimes - 1),
    };
  if (placement === "study_double")
    return { ...profile, dailyAdStudyDoubleTimes: dailyAdStudyDoubleTimes + 1 };
  return profile;
}

export const afterClaim = (profile: EnergyProfile, placement: RewardPlacement, reward: Reward) =>
  withClaimCounted(afterGrant(profile, reward), placement);

/** The reward that the phone grants without the server, with the amounts that the server last sent. */
export function offlineReward(profile: EnergyProfile, placement: RewardPlacement): Reward {
  const config = currentLevelConfig(profile);
  return placement === "energy_replenish"
    ? { energy: config.adEnergyReward, gems: 0, xp: 0 }
    : { energy: config.adStudyDoubleRewardEnergy, gems: 0, xp: config.adStudyDoubleRewardXp };
}

/** Returns the profile that the server will have after this report. */
export function afterReport(profile: EnergyProfile, report: StudyReport): EnergyProfile {
  const claimed = report.claims.map(({ placement }) => offlineReward(profile, placement));
  const studied = {
    xp: report.studyXp,
    rewards: report.checkedIn ? [checkInReward, ...claimed] : claimed,
    energySpent: profile.energyUnlimited ? 0 : report.energyConsumed,
    gemsSpent: report.gemsSpent,
  };
  const isToday = report.date === profile.lastResetDate;
  const after = withFigures(afterStudy(profile, studied, isToday));
  return isToday
    ? report.claims.reduce((now, { placement }) => withClaimCounted(now, placement), after)
    : after;
}

type AdRewardResult = CamelKeys<v.InferOutput<typeof claimReward.data>>;

/** The amounts in the message to the learner. */
export type GrantedReward = Pick<AdRewardResult, "rewardEnergy" | "rewardGems" | "rewardXp">;

/** Energy, gems and experience in a response of the server. */
export type ServerFigures = Partial<Omit<AdRewardResult, keyof GrantedReward>>;

/** Applies the figures of a response. Those that are missing stay unchanged. */
export function withServerFigures(profile: EnergyProfile, figures: ServerFigures): EnergyProfile {
  const receivedFigures = Object.fromEntries(
    Object.entries(figures).filter(([name, value]) => name in profile && typeof value === "number"),
  );
  // Totals from the server replace the calculated ones.
  return { ...withFigures({ ...profile, ...receivedFigures }), ...receivedFigures };
}

const guestLevelConfig: LevelConfig = {
  ...camelKeys(v.parse(levelConfig, {})),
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

const serverLevelConfig = ({ levelConfigs, userLevel }: EnergyProfile) =>
  levelConfigs.find(({ level }) => level === userLevel);

export function currentLevelConfig(profile: EnergyProfile): LevelConfig {
  const level = economyLevel(profile.userLevel);
  return serverLevelConfig(profile) ?? (level ? camelKeys(levelConfigOf(level)) : guestLevelConfig);
}

export function dailyXpCap(profile: EnergyProfile): number {
  const { dailyXpCap: serverCap = 0 } = serverLevelConfig(profile) ?? profile.levelConfigs.at(-1) ?? {};
  return serverCap > 0 ? serverCap : (economyLevel(profile.userLevel)?.dailyXpCap ?? 200);
}

/** The progress from this level to the next, from 0 to 1. */
export function levelProgress(profile: EnergyProfile): number {
  const { minXp } = currentLevelConfig(profile);
  const span = Math.min(Math.max(profile.nextLevelXp - minXp, 1), 10_000_000);
  return Math.min(Math.max((profile.userXp - minXp) / span, 0), 1);
}

/** The server's name for the level, or else the built-in one. */
export function levelTitle(profile: EnergyProfile): Text {
  const config = serverLevelConfig(profile);
  const builtInTitle = economyLevel(profile.userLevel)?.title ?? { zh: "学海探索者", en: "Explorer" };
  const say = (language: keyof Text) =>
    pickLocalizedText(profile.levelTitleI18n, language) ||
    profile.levelTitle ||
    pickLocalizedText(config?.titleI18n, language) ||
    config?.title ||
    builtInTitle[language];
  return { zh: say("zh"), en: say("en") };
}

/** The name of the level in games. */
export function battleTitleForLevel(profile: EnergyProfile): Text {
  const config = serverLevelConfig(profile);
  const builtInTitle = economyLevel(profile.userLevel)?.battleTitle ?? economyLevels[0]!.battleTitle;
  const say = (language: keyof Text) =>
    pickLocalizedText(config?.battleTitleI18n, language) || config?.battleTitle || builtInTitle[language];
  return { zh: say("zh"), en: say("en") };
}
