import type { Account } from "./openAccount";

/** What somebody has left, as phones read it in every answer that changes it. */
export const poolsOf = ({ base_energy, extra_energy, base_gems, extra_gems, permanent_gems }: Account) => ({
  daily_base_energy: base_energy,
  daily_extra_energy: extra_energy,
  daily_base_gems: base_gems,
  daily_extra_gems: extra_gems,
  permanent_gems,
});
