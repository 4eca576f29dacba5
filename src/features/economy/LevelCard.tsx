import type { ReactNode } from "react";
import ForwardIcon from "~icons/material-symbols/chevron-right-rounded";
import MedalIcon from "~icons/material-symbols/military-tech-outline-rounded";
import TargetIcon from "~icons/material-symbols/target";
import { useAtomValue } from "../../core/state/atom";
import { useNavigator } from "../../core/ui/navigator/navigatorProvider";
import { useText } from "../../core/ui/useText";
import { Card } from "../../core/ui/widgets/Card";
import { ProgressBar } from "../../core/ui/widgets/ProgressBar";
import { AssetIcon } from "./AssetIcon";
import { currentLevelConfig, dailyXpCap, levelProgress, levelTitle } from "./EnergyProfile";
import { EnergyProfileNotifier } from "./EnergyProfileNotifier";
import { showEnergyShortageDialog } from "./EnergyShortageDialog";
import { texts } from "./texts";

/** The learner's level: its title, the progress to the next one, and the daily amounts. */
export function LevelCard() {
  const say = useText();
  const navigator = useNavigator();
  const profile = useAtomValue(EnergyProfileNotifier);
  const { userLevel, userXp, nextLevelXp, totalGems, totalEnergy, energyUnlimited } = profile;
  const { baseEnergy, baseGems } = currentLevelConfig(profile);
  const shownEnergy = energyUnlimited ? "∞" : totalEnergy;
  return (
    <Card className="flex flex-col gap-2.5">
      <div className="flex flex-wrap items-center gap-x-2 gap-y-1">
        <span className="flex shrink-0 items-center gap-0.5 rounded-full bg-linear-to-r from-[#b45309] to-[#c2410c] py-0.5 pr-2.5 pl-1.5 font-extrabold text-white text-xs">
          <MedalIcon className="text-sm" />
          {say(texts.level(userLevel))}
        </span>
        <span className="font-bold text-base">{say(levelTitle(profile))}</span>
        <button
          type="button"
          onClick={() => showEnergyShortageDialog(navigator)}
          className="-my-2 ml-auto flex min-h-11 shrink-0 items-center gap-0.5 font-bold text-xs tabular-nums"
        >
          <AssetIcon asset="gem" />
          <span aria-hidden>{totalGems}</span>
          <span className="sr-only">{say(texts.gemAmount(totalGems))}</span>
          <span className="ml-1.5 flex items-center gap-0.5">
            <AssetIcon asset="energy" />
            <span aria-hidden>{shownEnergy}</span>
            <span className="sr-only">{say(texts.energyAmount(shownEnergy))}</span>
          </span>
          <ForwardIcon className="text-base text-muted" />
        </button>
      </div>
      <ProgressBar label={say(texts.levelProgress)} value={levelProgress(profile)} className="*:bg-amber" />
      <div className="flex flex-wrap items-center gap-1.5 text-xs">
        <LevelStatChip icon={<AssetIcon asset="energy" />}>{say(texts.perDay(baseEnergy))}</LevelStatChip>
        <LevelStatChip icon={<AssetIcon asset="gem" />}>{say(texts.perDay(baseGems))}</LevelStatChip>
        <LevelStatChip icon={<TargetIcon className="text-[#ec4899]" />}>
          {say(texts.dailyCap(dailyXpCap(profile)))}
        </LevelStatChip>
        <span className="ml-auto text-muted tabular-nums">{say(texts.xp(userXp, nextLevelXp))}</span>
      </div>
    </Card>
  );
}

function LevelStatChip({ icon, children }: { icon: ReactNode; children: ReactNode }) {
  return (
    <span className="flex items-center gap-0.5 rounded-full bg-raised px-2 py-0.5 font-semibold tabular-nums">
      {icon}
      {children}
    </span>
  );
}
