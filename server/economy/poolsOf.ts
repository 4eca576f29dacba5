import type { EconomyPools } from "../../src/core/net/contract/EconomyPools";

/** What somebody has left, as phones read it in every answer that changes it. */
export const poolsOf = (pools: EconomyPools) => ({
  daily_base_energy: pools.dailyBaseEnergy,
  daily_extra_energy: pools.dailyExtraEnergy,
  daily_base_gems: pools.dailyBaseGems,
  daily_extra_gems: pools.dailyExtraGems,
  permanent_gems: pools.permanentGems,
});
