import { useText } from "../../core/ui/useText";
import { AssetIcon } from "../economy/AssetIcon";
import { texts } from "./texts";

/** The price on buttons that charge gems. */
export function GemPrice({ gems }: { gems: number }) {
  const say = useText();
  return (
    <span className="inline-flex items-center gap-0.5 font-bold text-xs tabular-nums">
      <span aria-hidden>{gems}</span>
      <AssetIcon asset="gem" />
      <span className="sr-only">{say(texts.price(gems))}</span>
    </span>
  );
}
