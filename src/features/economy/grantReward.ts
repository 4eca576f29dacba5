import { AppLogger } from "../../core/AppLogger";
import { atom } from "../../core/state/atom";
import { afterGrant } from "./EnergyProfile";
import { EnergyProfileNotifier, presentProfile } from "./EnergyProfileNotifier";
import { syncFromServer } from "./syncFromServer";

interface Grant {
  energy?: number;
  xp?: number;
  reason: string;
}

export const grantReward = atom(null, (get, set, { reason, ...grant }: Grant) => {
  const before = presentProfile(get);
  const after = afterGrant(before, grant);
  set(EnergyProfileNotifier, after);
  // Only the server knows what else changes with a new level.
  if (after.userLevel > before.userLevel) void set(syncFromServer);
  AppLogger.info(
    `[Energy/Reward] 获得资产成功: reason=${reason}, 能量 +${after.totalEnergy - before.totalEnergy}, XP +${after.userXp - before.userXp}`,
  );
});
