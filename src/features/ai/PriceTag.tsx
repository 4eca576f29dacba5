import { useText } from "../../core/ui/useText";
import { AssetIcon } from "../economy/AssetIcon";
import { texts } from "./texts";

/** On a button: what it costs. */
export function PriceTag({ gems }: { gems: number }) {
  const say = useText();
  return (
    <span className="flex items-center gap-0.5 rounded-full bg-surface px-2 py-0.5 text-ink text-xs">
      <AssetIcon asset="gem" />
      <span className="sr-only">{say(texts.price(gems))}</span>
      <span aria-hidden>{gems}</span>
    </span>
  );
}
