import { AppLogger } from "../../core/AppLogger";
import { atom, type Getter } from "../../core/state/atom";
import {
  afterSpendingEnergy,
  afterSpendingGems,
  type EnergyProfile,
  guestProfile,
  profileOn,
} from "./EnergyProfile";
import { economyDay } from "./economyDay";
import { storedProfile } from "./storedProfile";
import { reportStudy } from "./studyReports";

/** For decisions and changes: computed with each call, since an atom's value may still be from yesterday. */
export function presentProfile(get: Getter): EnergyProfile {
  const today = economyDay(get);
  return profileOn(today, get(storedProfile) ?? guestProfile(today));
}

/** The learner's current energy, gems and experience. The daily pools refill by themselves on a new day. */
export const EnergyProfileNotifier = atom(presentProfile, (_get, set, profile: EnergyProfile) =>
  set(storedProfile, profile),
);

/** Spends one point of energy. Returns false if none is left. */
export const spendEnergy = atom(null, (get, set, reason: string): boolean => {
  const before = presentProfile(get);
  const after = afterSpendingEnergy(before);
  if (!after) {
    AppLogger.warning(`[Energy/Deduct] 能量不足，扣除失败: reason=${reason}, 当前=${before.totalEnergy}`);
    return false;
  }
  set(EnergyProfileNotifier, after);
  AppLogger.info(
    `[Energy/Deduct] 消耗能量成功: reason=${reason}, 能量前=${before.totalEnergy} -> 后=${after.totalEnergy}`,
  );
  return true;
});

/**
 * Spends gems for what the phone does itself. The server charges those for its own work. Returns false, and
 * spends nothing, if there are too few.
 */
export const spendGems = atom(null, (get, set, amount: number, reason: string): boolean => {
  const before = presentProfile(get);
  const after = afterSpendingGems(before, amount);
  if (!after) {
    AppLogger.warning(
      `[Energy/Gems] 宝石不足，消耗失败: reason=${reason}, 需要=${amount}, 当前=${before.totalGems}`,
    );
    return false;
  }
  set(EnergyProfileNotifier, after);
  set(reportStudy, { date: economyDay(get), gemsSpent: amount });
  AppLogger.info(
    `[Energy/Gems] 消耗宝石成功: reason=${reason}, 消耗=${amount}, 宝石前=${before.totalGems} -> 后=${after.totalGems}`,
  );
  return true;
});

/** After a logout, the phone shows a guest's profile again. */
export const clearProfile = atom(null, (get, set) =>
  set(EnergyProfileNotifier, guestProfile(economyDay(get))),
);
