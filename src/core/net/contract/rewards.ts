import type { Text } from "../../text/Text";

export interface Reward {
  readonly energy: number;
  readonly gems: number;
  readonly xp: number;
}

export const rewardPlacements = ["energy_replenish", "gem_replenish", "study_double", "game_double"] as const;
export type RewardPlacement = (typeof rewardPlacements)[number];

/** `cap` is the maximum per day. */
export const rewards: Readonly<Record<RewardPlacement, Reward & { readonly cap: number }>> = {
  energy_replenish: { cap: 3, energy: 20, gems: 0, xp: 0 },
  gem_replenish: { cap: 3, energy: 0, gems: 5, xp: 0 },
  study_double: { cap: 5, energy: 5, gems: 0, xp: 30 },
  game_double: { cap: 5, energy: 2, gems: 3, xp: 20 },
};

const placementNames: Readonly<Record<RewardPlacement, string>> = {
  energy_replenish: "广告补给",
  gem_replenish: "宝石广告补给",
  study_double: "打卡翻倍",
  game_double: "对战翻倍",
};

/** The message when a reward has reached its daily maximum. */
export const rewardUsedUp = (placement: RewardPlacement, cap = rewards[placement].cap): Text => ({
  zh: `今日${placementNames[placement]}已达上限（每日最多${cap}次）`,
  en: `No more rewards today (up to ${cap} a day)`,
});

/** Granted once for each day with study. */
export const checkInReward: Reward = { energy: 5, gems: 0, xp: 30 };

/** How often energy can still be refilled today. */
export const refillsLeft = (refills: number) => Math.max(0, rewards.energy_replenish.cap - refills);
