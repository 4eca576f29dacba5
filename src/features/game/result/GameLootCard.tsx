import { useState } from "react";
import CheckIcon from "~icons/material-symbols/check-circle-rounded";
import PlayIcon from "~icons/material-symbols/play-circle-rounded";
import GiftIcon from "~icons/material-symbols/redeem-rounded";
import { useAtomValue } from "../../../core/state/atom";
import { classes } from "../../../core/ui/classes";
import { useText } from "../../../core/ui/useText";
import { Button } from "../../../core/ui/widgets/Button";
import { Chip } from "../../../core/ui/widgets/Chip";
import { FactLine } from "../../../core/ui/widgets/FactLine";
import { currentLevelConfig } from "../../economy/EnergyProfile";
import { EnergyProfileNotifier } from "../../economy/EnergyProfileNotifier";
import { useRewardClaim } from "../../economy/useRewardClaim";
import { texts } from "../texts";

/** Offers an extra reward for watching a video, once per match. Its amounts depend on the learner's level. */
export function GameLootCard({ roomId }: { roomId: string }) {
  const say = useText();
  const level = currentLevelConfig(useAtomValue(EnergyProfileNotifier));
  const [isClaimed, setClaimed] = useState(false);
  const { isBusy, watchAndClaim } = useRewardClaim({
    placement: "game_double",
    id: roomId,
    congratulate: texts.lootGranted,
  });
  const offer = texts.lootOffer({
    rewardEnergy: level.adGameDoubleRewardEnergy,
    rewardGems: level.adGameDoubleRewardGems,
    rewardXp: level.adGameDoubleRewardXp,
  });
  return (
    <section
      className={classes(
        "flex flex-wrap items-center gap-3 rounded-2xl border p-3 transition-colors",
        isClaimed ? "border-line/60 bg-surface" : "border-amber/50 bg-warning-soft",
      )}
    >
      <span
        className={classes(
          "flex size-9 shrink-0 items-center justify-center rounded-xl text-xl",
          isClaimed ? "text-muted" : "bg-linear-135 from-[#ffd56f] to-[#ff9e3d] text-[#5b2c06]",
        )}
      >
        <GiftIcon />
      </span>
      {/* With large text, the button wraps below. */}
      <span className="min-w-0 flex-[1_1_5.5rem]">
        <span className="block font-bold text-sm">{say(isClaimed ? texts.lootClaimed : texts.loot)}</span>
        <FactLine className="text-balance text-muted text-xs tabular-nums">{say(offer)}</FactLine>
      </span>
      {isClaimed ? (
        <Chip tone="success" icon={<CheckIcon />}>
          {say(texts.claimed)}
        </Chip>
      ) : (
        <Button
          busy={isBusy}
          icon={<PlayIcon className="text-lg" />}
          onClick={async () => (await watchAndClaim()) && setClaimed(true)}
          className="ml-auto bg-surface px-4 text-warning"
        >
          {say(texts.claim)}
        </Button>
      )}
    </section>
  );
}
