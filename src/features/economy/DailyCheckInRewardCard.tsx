import { useEffect, useState } from "react";
import CheckIcon from "~icons/material-symbols/check-rounded";
import InfoIcon from "~icons/material-symbols/info-outline-rounded";
import MedalIcon from "~icons/material-symbols/military-tech-outline-rounded";
import PlayIcon from "~icons/material-symbols/play-circle-outline-rounded";
import GiftIcon from "~icons/material-symbols/redeem-rounded";
import { checkInReward } from "../../core/net/contract/rewards";
import { useAtomValue, useSetAtom } from "../../core/state/atom";
import { useText } from "../../core/ui/useText";
import { Button } from "../../core/ui/widgets/Button";
import { Card } from "../../core/ui/widgets/Card";
import { Chip } from "../../core/ui/widgets/Chip";
import { AssetIcon } from "./AssetIcon";
import { checkIn } from "./checkIn";
import { DailyStudyTrackerNotifier } from "./DailyStudyTracker";
import { texts } from "./texts";
import { useRewardClaim } from "./useRewardClaim";

/**
 * Grants the day's reward at the end of a session, and offers to double it. Amounts that were granted
 * earlier, or on another phone, are not shown.
 */
export function DailyCheckInRewardCard() {
  const say = useText();
  const grant = useSetAtom(checkIn);
  const [isGranted, setGranted] = useState(false);
  const [isDoubled, setDoubled] = useState(false);
  const hasStudied = useAtomValue(DailyStudyTrackerNotifier).studiedCardIds.size > 0;
  useEffect(() => {
    if (hasStudied && grant()) setGranted(true);
  }, [hasStudied, grant]);
  const { isBusy, watchAndClaim } = useRewardClaim({
    placement: "study_double",
    congratulate: ({ rewardEnergy, rewardXp }) => texts.rewardDoubled(rewardEnergy, rewardXp),
  });

  if (!hasStudied)
    return (
      <Card className="flex items-center gap-2 py-3 text-muted text-sm">
        <InfoIcon className="shrink-0 text-lg" />
        {say(texts.noReward)}
      </Card>
    );
  const times = Number(isGranted) + Number(isDoubled);
  return (
    <Card className="flex flex-wrap items-center gap-x-3 gap-y-2 py-3 text-sm">
      <GiftIcon className="shrink-0 text-2xl text-amber" />
      <span className="flex min-w-0 flex-[1_1_6.5rem] flex-col">
        <span className="font-bold">{say(texts.checkInReward)}</span>
        {times > 0 ? (
          <span className="flex items-center gap-0.5 whitespace-nowrap text-muted text-xs tabular-nums">
            <AssetIcon asset="energy" />+{checkInReward.energy * times}
            <MedalIcon className="ml-1.5 text-amber" />+{checkInReward.xp * times} XP
          </span>
        ) : (
          <span className="text-muted text-xs">{say(texts.rewardReceived)}</span>
        )}
      </span>
      {isDoubled ? (
        <Chip tone="success" icon={<CheckIcon />}>
          {say(texts.doubled)}
        </Chip>
      ) : (
        <Button
          kind="secondary"
          className="grow px-4"
          icon={<PlayIcon className="text-lg" />}
          busy={isBusy}
          onClick={async () => (await watchAndClaim()) && setDoubled(true)}
        >
          {say(texts.doubleReward)}
        </Button>
      )}
    </Card>
  );
}
