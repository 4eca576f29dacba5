import { type ReactNode, useState } from "react";
import { useText } from "../../../../core/ui/useText";
import { letterWidth } from "./textLength";
import { texts } from "./texts";

/** Whether a hint may need to wrap to the next line. */
export const isLong = (hint: string) => letterWidth(hint) > 14;

interface ClozeRevealChipProps {
  /** As plain text. */
  hint: string;
  shownHint: ReactNode;
  /** The hidden answer. */
  children: ReactNode;
  /** The `tabIndex` of its button. */
  tabIndex?: number;
}

/** A blank in the text. A tap shows or hides its answer, without turning the card. */
export function ClozeRevealChip({ hint, shownHint, children, tabIndex }: ClozeRevealChipProps) {
  const say = useText();
  const [isRevealed, setRevealed] = useState(false);
  const isUnnamed = /^\s*(\[?\.\.\.\]?)?\s*$/.test(hint);
  return (
    // The button does not enclose the text. A line may break after a button, so the next line could start
    // with a full stop. The answer may also contain a sound button.
    <span
      className={isRevealed ? "card-cloze relative" : "card-blank"}
      data-long={isLong(hint) || undefined}
      data-hint={!isUnnamed || undefined}
    >
      {isRevealed ? children : <span aria-hidden>{isUnnamed ? "···" : shownHint}</span>}
      <button
        type="button"
        tabIndex={tabIndex}
        aria-label={say(isRevealed ? texts.hideBlank : texts.revealBlank(isUnnamed ? "" : hint))}
        className="absolute inset-0"
        onClick={() => setRevealed(!isRevealed)}
      />
    </span>
  );
}
