import AddIcon from "~icons/material-symbols/add-rounded";
import PlayIcon from "~icons/material-symbols/play-circle-outline-rounded";
import { cardEnergyPrice } from "../../core/net/contract/prices";
import { useAtomValue } from "../../core/state/atom";
import type { Navigator } from "../../core/ui/navigator/Navigator";
import { useText } from "../../core/ui/useText";
import { Button } from "../../core/ui/widgets/Button";
import { AssetColumns, AssetDialog } from "./AssetDialog";
import { AssetIcon } from "./AssetIcon";
import { currentLevelConfig } from "./EnergyProfile";
import { EnergyProfileNotifier } from "./EnergyProfileNotifier";
import { texts } from "./texts";
import { useRewardClaim } from "./useRewardClaim";

interface EnergyShortageDialogProps {
  isStudying?: boolean;
  /** Called with true if there is energy by now. */
  onClose: (isRefilled: boolean) => void;
}

function EnergyShortageDialog({ isStudying, onClose }: EnergyShortageDialogProps) {
  const say = useText();
  const profile = useAtomValue(EnergyProfileNotifier);
  const { totalEnergy, dailyExtraEnergy, adRemainTimes } = profile;
  const { adEnergyReward } = currentLevelConfig(profile);
  const isGone = totalEnergy < cardEnergyPrice;
  const { isBusy, watchAndClaim } = useRewardClaim({
    placement: "energy_replenish",
    video: {
      badge: texts.advertisement,
      secondsLeft: texts.secondsToEnergy,
      title: texts.energyVideoTitle,
      detail: texts.energyVideoDetail(adEnergyReward),
    },
    congratulate: ({ rewardEnergy }) => texts.energyGranted(rewardEnergy),
  });
  const energy = <AssetIcon asset="energy" />;
  return (
    <AssetDialog
      icon={energy}
      title={isGone ? texts.energyGone : texts.energyStation}
      detail={isGone ? texts.energyGoneDetail : texts.energyStationDetail}
      actions={
        <>
          {adRemainTimes < 1 ? (
            <p className="py-2 text-muted text-sm">{say(texts.refillsUsedUp)}</p>
          ) : (
            <Button
              wide
              icon={<PlayIcon className="text-lg" />}
              busy={isBusy}
              onClick={async () => (await watchAndClaim()) && onClose(true)}
            >
              {say((isGone ? texts.watchForEnergy : texts.storeEnergy)(adEnergyReward))}
            </Button>
          )}
          {/* If midnight has refilled the energy meanwhile, the session continues. */}
          <Button wide kind="quiet" onClick={() => onClose(!isGone)}>
            {say(isStudying && isGone ? texts.leaveStudy : texts.gotIt)}
          </Button>
        </>
      }
    >
      {isGone ? (
        <AssetColumns
          columns={[
            { label: texts.availableNow, icon: energy, value: totalEnergy },
            { label: texts.studyCost, icon: energy, value: cardEnergyPrice },
            { label: texts.videoRefill, icon: <AddIcon />, value: adEnergyReward },
          ]}
        />
      ) : (
        <span className="flex items-center justify-center gap-1 font-semibold">
          {energy}
          {say(texts.currentEnergy(totalEnergy, dailyExtraEnergy))}
        </span>
      )}
    </AssetDialog>
  );
}

/** Returns whether there is energy by now. If the learner gives up during a session, the study page closes. */
export async function showEnergyShortageDialog(
  navigator: Navigator,
  { isStudying }: Pick<EnergyShortageDialogProps, "isStudying"> = {},
): Promise<boolean> {
  const isRefilled = await navigator.showDialog<boolean>(
    (close) => <EnergyShortageDialog isStudying={isStudying} onClose={close} />,
    { isFirm: true },
  );
  if (isStudying && isRefilled === false) navigator.back();
  return isRefilled ?? false;
}
