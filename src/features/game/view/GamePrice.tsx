import GemIcon from "~icons/material-symbols/diamond-rounded";
import { useText } from "../../../core/ui/useText";
import { texts } from "../texts";

/** The price on a button. Shows nothing while it is unknown. */
export function GamePrice({ gems }: { gems: number | undefined }) {
  const say = useText();
  if (gems === undefined) return null;
  return (
    <span className="flex items-center gap-0.5 tabular-nums">
      <GemIcon className="text-sm" />
      <span aria-hidden>{gems}</span>
      <span className="sr-only">{say(texts.price(gems))}</span>
    </span>
  );
}
