import TurnIcon from "~icons/material-symbols/cached-rounded";
import { useText } from "../../../core/ui/useText";
import { IconButton } from "../../../core/ui/widgets/IconButton";
import { sideButton } from "./sideButton";
import { texts } from "./texts";

/** Turns the card, if the large button has another function. */
export function TurnButton({ isFlipped, onTap }: { isFlipped: boolean; onTap: () => void }) {
  const say = useText();
  return (
    <IconButton
      icon={<TurnIcon />}
      label={say(isFlipped ? texts.showQuestion : texts.showAnswer)}
      onClick={onTap}
      className={sideButton}
    />
  );
}
