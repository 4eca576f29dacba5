import type { EconomyPools } from "../../src/core/net/contract/EconomyPools";

/**
 * What somebody has, as phones read it in every answer that changes it. A phone adds what it has not told yet, so no figure
 * may be missing to which that belongs.
 */
export const poolsOf = (pools: EconomyPools) => ({
  user_xp: pools.userXp,
  daily_base_energy: pools.dailyBaseEnergy,
  daily_extra_energy: pools.dailyExtraEnergy,
  daily_base_gems: pools.dailyBaseGems,
  daily_extra_gems: pools.dailyExtraGems,
  permanent_gems: pools.permanentGems,
});
