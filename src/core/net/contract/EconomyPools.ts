import type { EconomyLevel } from "./economyLevels";
import type { Reward } from "./rewards";

/** The first two expire with the day. */
export interface GemPools {
  readonly dailyBaseGems: number;
  readonly dailyExtraGems: number;
  readonly permanentGems: number;
}

/**
 * What a learner has today: the day's own energy and gems, what rewards have added for today, and what stays.
 * The phone shows a change before the server has stored it (optimistic update). Both calculate with the
 * functions below, so that the numbers do not jump.
 */
export interface EconomyPools extends GemPools {
  readonly userXp: number;
  readonly dailyBaseEnergy: number;
  readonly dailyExtraEnergy: number;
}

export const energyOf = (pools: Pick<EconomyPools, "dailyBaseEnergy" | "dailyExtraEnergy">) =>
  pools.dailyBaseEnergy + pools.dailyExtraEnergy;

export const gemsOf = (pools: GemPools) => pools.dailyBaseGems + pools.dailyExtraGems + pools.permanentGems;

/** What a new day starts with, by the learner's level. */
export const poolsOfNewDay = ({ energy, gems }: Pick<EconomyLevel, "energy" | "gems">) => ({
  dailyBaseEnergy: energy,
  dailyExtraEnergy: 0,
  dailyBaseGems: gems,
  dailyExtraGems: 0,
});

/** As much of `wanted` as there is. */
const within = (available: number, wanted: number) => Math.max(0, Math.min(available, wanted));

/** Takes the energy from rewards first. Nothing becomes negative. */
export function withoutEnergy<Has extends EconomyPools>(pools: Has, energy: number): Has {
  const extra = Math.min(pools.dailyExtraEnergy, energy);
  return {
    ...pools,
    dailyExtraEnergy: pools.dailyExtraEnergy - extra,
    dailyBaseEnergy: Math.max(0, pools.dailyBaseEnergy - (energy - extra)),
  };
}

/** Takes the gems first that expire today. Nothing becomes negative. */
export function withoutGems<Has extends GemPools>(pools: Has, gems: number): Has {
  const base = within(pools.dailyBaseGems, gems);
  const extra = within(pools.dailyExtraGems, gems - base);
  const permanent = within(pools.permanentGems, gems - base - extra);
  return {
    ...pools,
    dailyBaseGems: pools.dailyBaseGems - base,
    dailyExtraGems: pools.dailyExtraGems - extra,
    permanentGems: pools.permanentGems - permanent,
  };
}

/**
 * Refunds gems to the pools that they were taken from. On a later day, only permanent ones are refunded: the
 * daily pools have been refilled.
 */
export const withGemsRefunded = <Has extends GemPools>(
  pools: Has,
  gems: GemPools,
  isSameDay: boolean,
): Has => ({
  ...pools,
  dailyBaseGems: pools.dailyBaseGems + (isSameDay ? gems.dailyBaseGems : 0),
  dailyExtraGems: pools.dailyExtraGems + (isSameDay ? gems.dailyExtraGems : 0),
  permanentGems: pools.permanentGems + gems.permanentGems,
});

export const withReward = <Has extends EconomyPools>(pools: Has, { energy, gems, xp }: Reward): Has => ({
  ...pools,
  userXp: pools.userXp + xp,
  dailyExtraEnergy: pools.dailyExtraEnergy + energy,
  dailyExtraGems: pools.dailyExtraGems + gems,
});

/** Limits the experience for studying to the day's cap, which rises if this experience brings a new level. */
export function studyXpWithin(
  capAfter: (gained: number) => number,
  { xp, before }: { xp: number; before: number },
): number {
  let gained = 0;
  for (;;) {
    const next = within(capAfter(gained) - before, xp);
    if (next <= gained) return gained;
    gained = next;
  }
}

interface Studied {
  readonly xp: number;
  readonly rewards: readonly Reward[];
  readonly energySpent: number;
  readonly gemsSpent: number;
}

/** Adds what was earned and spent by studying. Of an earlier day, only the experience still counts. */
export function afterStudy<Has extends EconomyPools>(
  pools: Has,
  { xp, rewards, energySpent, gemsSpent }: Studied,
  isToday: boolean,
): Has {
  const earned = [{ xp, energy: 0, gems: 0 }, ...rewards];
  if (!isToday) return { ...pools, userXp: earned.reduce((sum, reward) => sum + reward.xp, pools.userXp) };
  return withoutEnergy(withoutGems(earned.reduce<Has>(withReward, pools), gemsSpent), energySpent);
}
