import { AppLogger } from "../../core/AppLogger";
import { ApiException, isLostConnection, networkErrorCodes } from "../../core/net/ApiException";
import { isLoggedInProvider } from "../../core/net/AuthNotifier";
import { accountUid } from "../../core/net/accountUid";
import { apiClientProvider } from "../../core/net/apiClientProvider";
import { claimReward } from "../../core/net/contract/economy";
import { type RewardPlacement, rewardUsedUp } from "../../core/net/contract/rewards";
import { atom } from "../../core/state/atom";
import { camelKeys } from "../../core/text/keyCase";
import { afterClaim, currentLevelConfig, type GrantedReward, offlineReward } from "./EnergyProfile";
import { EnergyProfileNotifier, presentProfile } from "./EnergyProfileNotifier";
import { economyDay } from "./economyDay";
import { reportStudy } from "./studyReports";
import { applyServerFigures } from "./syncFromServer";

/** The phone can grant these without the server, so that learners can always continue studying. */
const offlinePlacements: readonly RewardPlacement[] = ["energy_replenish", "study_double"];

/**
 * Claims a reward that the learner has earned. The server grants it. For guests, and without a connection,
 * the phone does so within the same daily limits, and reports it later. Throws if the server refuses. `id` is
 * an idempotency key: a repeated claim grants nothing more.
 */
export const claimAdReward = atom(
  null,
  async (get, set, placement: RewardPlacement, id: string = crypto.randomUUID()): Promise<GrantedReward> => {
    const date = economyDay(get);
    const uid = get(accountUid);
    const grantAndReport = () => {
      const reward = set(grantOffline, placement);
      set(reportStudy, { date, claims: [{ placement, id }] });
      return reward;
    };
    if (!get(isLoggedInProvider)) return grantAndReport();
    try {
      const request = { ad_placement_id: placement, date, request_id: id };
      const reward = camelKeys(await get(apiClientProvider).call(claimReward, request));
      // The learner has logged out meanwhile. The reward stays with the account.
      if (get(accountUid) !== uid) return reward;
      const { rewardEnergy: energy, rewardGems: gems, rewardXp: xp } = reward;
      set(EnergyProfileNotifier, afterClaim(presentProfile(get), placement, { energy, gems, xp }));
      set(applyServerFigures, reward);
      AppLogger.info(
        `[Energy/AdReward] 广告激励领取成功: placementId=${placement}, 能量+${reward.rewardEnergy}, 宝石+${reward.rewardGems}, XP+${reward.rewardXp}`,
      );
      return reward;
    } catch (error) {
      // After a logout, the reward would go to the next account.
      const isSignedIn = get(accountUid) === uid;
      if (isSignedIn && isLostConnection(error) && offlinePlacements.includes(placement))
        return grantAndReport();
      AppLogger.warning(`[Energy/AdReward] 广告奖励领取失败: placementId=${placement}`, error);
      throw error;
    }
  },
);

const grantOffline = atom(null, (get, set, placement: RewardPlacement): GrantedReward => {
  const profile = presentProfile(get);
  const { adEnergyDailyCap, adStudyDoubleDailyCap } = currentLevelConfig(profile);
  const isRefill = placement === "energy_replenish";
  const cap = isRefill ? adEnergyDailyCap : adStudyDoubleDailyCap;
  const isUsedUp = isRefill ? profile.adRemainTimes < 1 : profile.dailyAdStudyDoubleTimes >= cap;
  if (isUsedUp) throw new ApiException(networkErrorCodes.failed, rewardUsedUp(placement, cap));
  const reward = offlineReward(profile, placement);
  set(EnergyProfileNotifier, afterClaim(profile, placement, reward));
  return { rewardEnergy: reward.energy, rewardGems: reward.gems, rewardXp: reward.xp };
});
