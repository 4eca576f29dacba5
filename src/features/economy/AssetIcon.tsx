import EnergyIcon from "~icons/material-symbols/bolt-rounded";
import GemIcon from "~icons/material-symbols/diamond-rounded";

export type Asset = "energy" | "gem";

/** Energy is always amber, a gem always teal. */
export function AssetIcon({ asset }: { asset: Asset }) {
  return asset === "energy" ? (
    <EnergyIcon className="shrink-0 text-amber" />
  ) : (
    <GemIcon className="shrink-0 text-teal" />
  );
}
