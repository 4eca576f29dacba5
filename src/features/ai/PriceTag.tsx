import { GemPrice } from "./GemPrice";

/** On a coloured button: what it costs. */
export function PriceTag({ gems }: { gems: number }) {
  return (
    <span className="flex items-center rounded-full bg-surface px-2 py-0.5 text-ink">
      <GemPrice gems={gems} />
    </span>
  );
}
