import type { EconomyPools } from "../../src/core/net/contract/EconomyPools";

/**
 * The balance, as phones read it in every response that changes it. A phone adds what it has not reported
 * yet, so all figures have to be included.
 */
export const poolsToJson = (pools: EconomyPools) => ({
  user_xp: pools.userXp,
  daily_base_energy: pools.dailyBaseEnergy,
  daily_extra_energy: pools.dailyExtraEnergy,
  daily_base_gems: pools.dailyBaseGems,
  daily_extra_gems: pools.dailyExtraGems,
  permanent_gems: pools.permanentGems,
});
