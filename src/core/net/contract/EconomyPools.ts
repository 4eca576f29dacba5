import type { EconomyLevel } from "./economyLevels";
import type { Reward } from "./rewards";

/** The first two are gone with the day. */
export interface GemPools {
  readonly dailyBaseGems: number;
  readonly dailyExtraGems: number;
  readonly permanentGems: number;
}

/**
 * What a learner has today: the day's own energy and gems, what rewards have added for today, and what stays. The phone shows a
 * change at once and the server stores it; both make it by the functions below, so that the figures do not jump.
 */
export interface EconomyPools extends GemPools {
  readonly userXp: number;
  readonly dailyBaseEnergy: number;
  readonly dailyExtraEnergy: number;
}

export const energyOf = (pools: Pick<EconomyPools, "dailyBaseEnergy" | "dailyExtraEnergy">) =>
  pools.dailyBaseEnergy + pools.dailyExtraEnergy;

export const gemsOf = (pools: GemPools) => pools.dailyBaseGems + pools.dailyExtraGems + pools.permanentGems;

/** What each day begins with, by the level of whoever it is. */
export const poolsOfNewDay = ({ energy, gems }: Pick<EconomyLevel, "energy" | "gems">) => ({
  dailyBaseEnergy: energy,
  dailyExtraEnergy: 0,
  dailyBaseGems: gems,
  dailyExtraGems: 0,
});

/** So much of what is wanted as there is. */
const within = (there: number, wanted: number) => Math.max(0, Math.min(there, wanted));

/** What was added for today goes first. Nobody falls below nothing. */
export function withoutEnergy<Has extends EconomyPools>(pools: Has, energy: number): Has {
  const extra = Math.min(pools.dailyExtraEnergy, energy);
  return {
    ...pools,
    dailyExtraEnergy: pools.dailyExtraEnergy - extra,
    dailyBaseEnergy: Math.max(0, pools.dailyBaseEnergy - (energy - extra)),
  };
}

/** Those that are gone tomorrow go first. Nobody falls below nothing. */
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

/** Back into the pools that they came out of. Those of an earlier day are full again already. */
export const withGemsBack = <Has extends GemPools>(pools: Has, gems: GemPools, isSameDay: boolean): Has => ({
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

/** What the day's cap leaves of the experience for studying. A level that is reached on the way raises it. */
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

/** What studying earned and took on a day. Of an earlier one only the experience is left. */
export function afterStudy<Has extends EconomyPools>(
  pools: Has,
  { xp, rewards, energySpent, gemsSpent }: Studied,
  isToday: boolean,
): Has {
  const earned = [{ xp, energy: 0, gems: 0 }, ...rewards];
  if (!isToday) return { ...pools, userXp: earned.reduce((sum, reward) => sum + reward.xp, pools.userXp) };
  return withoutEnergy(withoutGems(earned.reduce<Has>(withReward, pools), gemsSpent), energySpent);
}
