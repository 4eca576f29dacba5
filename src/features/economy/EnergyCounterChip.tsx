import { useAtomValue } from "../../core/state/atom";
import { useNavigator } from "../../core/ui/navigator/navigatorProvider";
import { useText } from "../../core/ui/useText";
import { type Asset, AssetIcon } from "./AssetIcon";
import { EnergyProfileNotifier } from "./EnergyProfileNotifier";
import { shortageDialogs } from "./shortageDialogs";
import { texts } from "./texts";

/** The amount of energy or gems. A tap opens a dialog to get more. */
export function EnergyCounterChip({ asset }: { asset: Asset }) {
  const say = useText();
  const navigator = useNavigator();
  const { totalEnergy, totalGems, energyUnlimited } = useAtomValue(EnergyProfileNotifier);
  const isEnergy = asset === "energy";
  const shown = !isEnergy ? totalGems : energyUnlimited ? "∞" : totalEnergy;
  return (
    <button
      type="button"
      aria-label={say(isEnergy ? texts.energyAmount(shown) : texts.gemAmount(totalGems))}
      disabled={isEnergy && energyUnlimited}
      onClick={async () => {
        const { showEnergyShortageDialog, showGemShortageDialog } = await shortageDialogs();
        await (isEnergy ? showEnergyShortageDialog : showGemShortageDialog)(navigator);
      }}
      className="relative inline-flex items-center gap-0.5 rounded-full border border-line bg-surface px-2 py-0.5 font-extrabold text-xs tabular-nums after:absolute after:-inset-x-1 after:-inset-y-3"
    >
      <AssetIcon asset={asset} />
      {shown}
    </button>
  );
}
