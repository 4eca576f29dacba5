import { GemPrice } from "./GemPrice";

/** A `GemPrice` for coloured buttons. */
export function PriceTag({ gems }: { gems: number }) {
  return (
    <span className="flex items-center rounded-full bg-surface px-2 py-0.5 text-ink">
      <GemPrice gems={gems} />
    </span>
  );
}
