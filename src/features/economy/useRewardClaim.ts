import { useState } from "react";
import { ApiException } from "../../core/net/ApiException";
import type { RewardPlacement } from "../../core/net/contract/rewards";
import { useSetAtom } from "../../core/state/atom";
import type { Text } from "../../core/text/Text";
import { AppToast } from "../../core/ui/AppToast";
import { useNavigator } from "../../core/ui/navigator/navigatorProvider";
import { claimAdReward } from "./claimAdReward";
import type { GrantedReward } from "./EnergyProfile";
import { showRewardVideo } from "./RewardVideoDialog";

interface RewardOffer {
  placement: RewardPlacement;
  /** Idempotency key for something rewarded once. A retry after a lost response gets the same reward. */
  id?: string;
  video?: Parameters<typeof showRewardVideo>[1];
  congratulate: (reward: GrantedReward) => Text;
}

/** For a button that shows the video and then claims the reward. */
export function useRewardClaim({ placement, id, video, congratulate }: RewardOffer) {
  const navigator = useNavigator();
  const claim = useSetAtom(claimAdReward);
  const [isBusy, setBusy] = useState(false);

  /** Returns whether the reward was granted. */
  async function watchAndClaim(): Promise<boolean> {
    if (isBusy) return false;
    setBusy(true);
    let isGranted = false;
    try {
      if (!(await showRewardVideo(navigator, video))) return false;
      AppToast.showSuccess(congratulate(await claim(placement, id)));
      isGranted = true;
    } catch (error) {
      if (!(error instanceof ApiException)) throw error;
      AppToast.warning(error.text);
    } finally {
      // Otherwise the button disappears, and another tap until then would show a second video.
      if (!isGranted) setBusy(false);
    }
    return isGranted;
  }
  return { isBusy, watchAndClaim };
}
