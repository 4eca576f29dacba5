import { type ReactNode, useState } from "react";
import { useText } from "../../../../core/ui/useText";
import { letterWidth } from "./textLength";
import { texts } from "./texts";

/** A hint of several words may need the next line as well. */
export const isLong = (hint: string) => letterWidth(hint) > 14;

interface ClozeRevealChipProps {
  /** As text. */
  hint: string;
  shownHint: ReactNode;
  /** What is hidden. */
  children: ReactNode;
  /** As of a button. */
  tabIndex?: number;
}

/** A blank in the text. A tap shows what is hidden, another hides it again; the card does not turn. */
export function ClozeRevealChip({ hint, shownHint, children, tabIndex }: ClozeRevealChipProps) {
  const say = useText();
  const [isRevealed, setRevealed] = useState(false);
  const isUnnamed = /^\s*(\[?\.\.\.\]?)?\s*$/.test(hint);
  return (
    // No button around the text: a line may break behind one, and the next would begin with a full stop. The answer may
    // hold a sound button besides.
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
