import AddIcon from "~icons/material-symbols/add-rounded";
import LoginIcon from "~icons/material-symbols/login-rounded";
import PlayIcon from "~icons/material-symbols/play-circle-outline-rounded";
import { isLoggedInProvider } from "../../core/net/AuthNotifier";
import { accountPage } from "../../core/net/loginPage";
import { useAtomValue, useSetAtom } from "../../core/state/atom";
import type { Navigator } from "../../core/ui/navigator/Navigator";
import { useNavigator } from "../../core/ui/navigator/navigatorProvider";
import { useText } from "../../core/ui/useText";
import { Button } from "../../core/ui/widgets/Button";
import { AssetColumns, AssetDialog } from "./AssetDialog";
import { AssetIcon } from "./AssetIcon";
import { currentLevelConfig } from "./EnergyProfile";
import { EnergyProfileNotifier } from "./EnergyProfileNotifier";
import { syncFromServer } from "./syncFromServer";
import { texts } from "./texts";
import { useRewardClaim } from "./useRewardClaim";

interface GemShortageDialogProps {
  /** The price of the action that needs gems. */
  neededGems: number;
  /** Called with true if there are new gems. */
  onClose: (isRefilled: boolean) => void;
}

const gem = <AssetIcon asset="gem" />;

function GemShortageDialog(props: GemShortageDialogProps) {
  return useAtomValue(isLoggedInProvider) ? <GemRefill {...props} /> : <GemsOfGuest {...props} />;
}

function GemRefill({ neededGems, onClose }: GemShortageDialogProps) {
  const say = useText();
  const profile = useAtomValue(EnergyProfileNotifier);
  const { totalGems } = profile;
  const { adGemReward } = currentLevelConfig(profile);
  const isShort = totalGems < neededGems;
  const { isBusy, watchAndClaim } = useRewardClaim({
    placement: "gem_replenish",
    congratulate: ({ rewardGems }) => texts.gemsGranted(rewardGems),
  });
  return (
    <AssetDialog
      icon={gem}
      title={isShort ? texts.gemsShort : texts.gemStation}
      detail={isShort ? texts.gemsShortDetail : texts.gemStationDetail}
      actions={
        <>
          <Button
            wide
            icon={<PlayIcon className="text-lg" />}
            busy={isBusy}
            onClick={async () => (await watchAndClaim()) && onClose(true)}
          >
            {say((isShort ? texts.watchForGems : texts.storeGems)(adGemReward))}
          </Button>
          <Button wide kind="quiet" onClick={() => onClose(false)}>
            {say(isShort ? texts.notNow : texts.gotIt)}
          </Button>
        </>
      }
    >
      {isShort ? (
        <AssetColumns
          columns={[
            { label: texts.availableNow, icon: gem, value: totalGems },
            { label: texts.neededNow, icon: gem, value: neededGems },
            { label: texts.videoRefill, icon: <AddIcon />, value: adGemReward },
          ]}
        />
      ) : (
        <span className="flex items-center justify-center gap-1 font-semibold">
          {gem}
          {say(texts.gemBalance(totalGems))}
        </span>
      )}
    </AssetDialog>
  );
}

/** Guests have a few gems to try. They get more with an account. */
function GemsOfGuest({ neededGems, onClose }: GemShortageDialogProps) {
  const say = useText();
  const navigator = useNavigator();
  const sync = useSetAtom(syncFromServer);
  const { totalGems } = useAtomValue(EnergyProfileNotifier);
  const isShort = totalGems < neededGems;

  async function logIn() {
    if (!(await navigator.push(accountPage))) return;
    await sync();
    onClose(true);
  }

  return (
    <AssetDialog
      icon={gem}
      title={isShort ? texts.trialGemsGone : texts.trialGems}
      detail={isShort ? texts.trialGemsGoneDetail : texts.trialGemsDetail}
      actions={
        <>
          <Button wide icon={<LoginIcon className="text-lg" />} onClick={logIn}>
            {say(isShort ? texts.logInForGems : texts.logInToKeep)}
          </Button>
          <Button wide kind="quiet" onClick={() => onClose(false)}>
            {say(isShort ? texts.notNow : texts.gotIt)}
          </Button>
        </>
      }
    >
      <p className="flex items-center justify-center gap-1 font-semibold">
        {gem}
        {say(isShort ? texts.unlockGems : texts.trialBalance(totalGems))}
      </p>
      <p className="mt-0.5 text-muted text-xs">
        {say(isShort ? texts.unlockGemsDetail : texts.trialBalanceDetail)}
      </p>
    </AssetDialog>
  );
}

/** Open it if there are too few gems for an action. Returns whether there are new ones. */
export async function showGemShortageDialog(
  navigator: Navigator,
  { neededGems = 2 }: { neededGems?: number } = {},
): Promise<boolean> {
  const isRefilled = await navigator.showDialog<boolean>((close) => (
    <GemShortageDialog neededGems={neededGems} onClose={close} />
  ));
  return isRefilled ?? false;
}
