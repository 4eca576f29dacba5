import EnergyIcon from "~icons/material-symbols/bolt-rounded";
import GemIcon from "~icons/material-symbols/diamond-rounded";

export type Asset = "energy" | "gem";

export function AssetIcon({ asset }: { asset: Asset }) {
  return asset === "energy" ? (
    <EnergyIcon className="shrink-0 text-amber" />
  ) : (
    <GemIcon className="shrink-0 text-teal" />
  );
}
