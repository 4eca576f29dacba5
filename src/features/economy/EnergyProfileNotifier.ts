import { AppLogger } from "../../core/AppLogger";
import { ApiException, isLostConnection, wayCodes } from "../../core/net/ApiException";
import { AuthNotifier, isLoggedInProvider } from "../../core/net/AuthNotifier";
import { accountUid } from "../../core/net/accountUid";
import { apiClientProvider } from "../../core/net/apiClientProvider";
import { claimReward, fetchEnergyProfile } from "../../core/net/contract/economy";
import { type RewardPlacement, rewardUsedUp } from "../../core/net/contract/rewards";
import { atom, type Getter } from "../../core/state/atom";
import { clockProvider, preferenceStoreProvider } from "../../core/state/services";
import { camelKeys } from "../../core/text/keyCase";
import { appClockProvider } from "./AppClock";
import { recordCheckIn, takeOverDay } from "./DailyStudyTracker";
import {
  afterClaim,
  afterGrant,
  afterReport,
  afterSpendingEnergy,
  afterSpendingGems,
  currentLevelConfig,
  type EnergyProfile,
  type GrantedReward,
  guestProfile,
  profileOn,
  readEnergyProfile,
  rewardHere,
  type ToldFigures,
  withToldFigures,
} from "./EnergyProfile";
import { economyDay } from "./economyDay";
import { storedProfile } from "./storedProfile";
import { reportStudy, type StudyReport, sendReports, takeOverReports, unsentReports } from "./studyReports";

/** For whoever decides or changes something: the day may have turned since a screen last looked. */
export function presentProfile(get: Getter): EnergyProfile {
  const today = economyDay(get);
  return profileOn(today, get(storedProfile) ?? guestProfile(today));
}

/** The learner's energy, gems and experience as they are now. On a new day the pools are full again by themselves. */
export const EnergyProfileNotifier = atom(presentProfile, (_get, set, profile: EnergyProfile) =>
  set(storedProfile, profile),
);

/** One point. False where there is none left. */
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
 * For what the phone does by itself; what the server does, it takes the gems for. False, and nothing spent, where there are
 * too few.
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

interface Grant {
  energy?: number;
  xp?: number;
  reason: string;
}

export const grantReward = atom(null, (get, set, { reason, ...grant }: Grant) => {
  const before = presentProfile(get);
  const after = afterGrant(before, grant);
  set(EnergyProfileNotifier, after);
  // What else a new level brings, the server tells.
  if (after.userLevel > before.userLevel) void set(syncFromServer);
  AppLogger.info(
    `[Energy/Reward] 获得资产成功: reason=${reason}, 能量 +${after.totalEnergy - before.totalEnergy}, XP +${after.userXp - before.userXp}`,
  );
});

/** In one go: all of it reaches the disk, or nothing does. */
const takeOverGuest = atom(null, (get, set): void => {
  const profile = presentProfile(get);
  const isGuests = profile.userId === 0;
  set(takeOverReports, { date: economyDay(get), guestXp: isGuests ? profile.userXp : 0 });
  set(takeOverDay);
  if (isGuests) set(EnergyProfileNotifier, { ...profile, userId: get(accountUid) });
});

const lastSync = atom(Number.NEGATIVE_INFINITY);

/** Whoever comes back to the app so soon sees what was just fetched. */
const freshMs = 30_000;

export const syncOnReturn = atom(null, async (get, set) => {
  if (get(clockProvider).now() - get(lastSync) >= freshMs) await set(syncFromServer);
});

/** Takes over what the server knows, once it knows what was studied here. Without a network all stays as it is. */
export const syncFromServer = atom(null, async (get, set): Promise<void> => {
  await get(preferenceStoreProvider).mended;
  const { user } = get(AuthNotifier);
  if (!user) return;
  set(takeOverGuest);
  await set(sendReports);
  // Nobody knows whether the server has counted what it has not answered.
  if (get(unsentReports).length > 0) return;
  const clock = get(appClockProvider);
  try {
    let known: readonly StudyReport[];
    let fetched: EnergyProfile;
    do {
      known = get(unsentReports);
      fetched = readEnergyProfile(
        await get(apiClientProvider).call(
          fetchEnergyProfile,
          { date: economyDay(get) },
          { isBackground: true },
        ),
      );
      await set(sendReports);
      // Somebody else's by now.
      if (get(AuthNotifier).user !== user) return;
      // Nor does anybody know whether it had counted what was studied while it was asked.
    } while (get(unsentReports) !== known && get(unsentReports).length === 0);
    if (fetched.serverNowMs > 0) clock.recordServerTime(fetched.serverNowMs);
    // Where the server is, it may be yesterday still; what it has just told is what there is today.
    const today = { ...fetched, lastResetDate: economyDay(get) };
    set(EnergyProfileNotifier, get(unsentReports).reduce(afterReport, today));
    if (fetched.checkedIn) set(recordCheckIn);
    set(lastSync, get(clockProvider).now());
    AppLogger.info(
      `[Energy/Sync] 同步服务端画像完成: 能量 ${fetched.totalEnergy}, 等级=${fetched.userLevel}`,
    );
  } catch (error) {
    AppLogger.debug(`[Energy/Sync] 同步服务端画像失败: ${error}`);
  }
});

/**
 * Takes over what an answer of the server tells of energy, gems and experience. The whole profile follows: a new level changes
 * more, and nobody knows whether these figures hold a report that was sent and not answered.
 */
export const takeOverFigures = atom(null, (get, set, told: ToldFigures): void => {
  const unsent = get(unsentReports);
  if (!unsent.some(({ isClosed }) => isClosed))
    set(EnergyProfileNotifier, unsent.reduce(afterReport, withToldFigures(presentProfile(get), told)));
  void set(syncFromServer);
});

/** Nobody is signed in any more: what the account had stays with the account. */
export const forgetProfile = atom(null, (get, set) =>
  set(EnergyProfileNotifier, guestProfile(economyDay(get))),
);

/** What needs no server: nobody waits for ours to study. */
const grantedHere: readonly RewardPlacement[] = ["energy_replenish", "study_double"];

/**
 * Fetches a reward that was earned. The server grants it; for guests, and while it cannot be reached, the phone does,
 * within the same daily number, and tells the server later. Fails with the server's refusal. What is granted under one `id` is
 * granted once.
 */
export const claimAdReward = atom(
  null,
  async (get, set, placement: RewardPlacement, id: string = crypto.randomUUID()): Promise<GrantedReward> => {
    const date = economyDay(get);
    const grantAndTell = () => {
      const reward = set(grantHere, placement);
      set(reportStudy, { date, claims: [{ placement, id }] });
      return reward;
    };
    if (!get(isLoggedInProvider)) return grantAndTell();
    try {
      const request = { ad_placement_id: placement, date, request_id: id };
      const reward = camelKeys(await get(apiClientProvider).call(claimReward, request));
      const { rewardEnergy: energy, rewardGems: gems, rewardXp: xp } = reward;
      set(EnergyProfileNotifier, afterClaim(presentProfile(get), placement, { energy, gems, xp }));
      set(takeOverFigures, reward);
      AppLogger.info(
        `[Energy/AdReward] 广告激励领取成功: placementId=${placement}, 能量+${reward.rewardEnergy}, 宝石+${reward.rewardGems}, XP+${reward.rewardXp}`,
      );
      return reward;
    } catch (error) {
      if (isLostConnection(error) && grantedHere.includes(placement)) return grantAndTell();
      AppLogger.warning(`[Energy/AdReward] 广告奖励领取失败: placementId=${placement}`, error);
      throw error;
    }
  },
);

const grantHere = atom(null, (get, set, placement: RewardPlacement): GrantedReward => {
  const profile = presentProfile(get);
  const { adEnergyDailyCap, adStudyDoubleDailyCap } = currentLevelConfig(profile);
  const isRefill = placement === "energy_replenish";
  const cap = isRefill ? adEnergyDailyCap : adStudyDoubleDailyCap;
  const isUsedUp = isRefill ? profile.adRemainTimes < 1 : profile.dailyAdStudyDoubleTimes >= cap;
  if (isUsedUp) throw new ApiException(wayCodes.failed, rewardUsedUp(placement, cap));
  const reward = rewardHere(profile, placement);
  set(EnergyProfileNotifier, afterClaim(profile, placement, reward));
  return { rewardEnergy: reward.energy, rewardGems: reward.gems, rewardXp: reward.xp };
});
