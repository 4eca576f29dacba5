import { type ReactNode, useState } from "react";
import { useText } from "../../../../../../core/ui/useText";
import { useCardSide } from "../media/CardSideContext";
import { texts } from "./texts";

interface ClozeRevealChipProps {
  /** As text. */
  hint: string;
  shownHint: ReactNode;
  /** What is hidden. */
  children: ReactNode;
}

/** A blank in the text. A tap shows what is hidden, another hides it again; the card does not turn. */
export function ClozeRevealChip({ hint, shownHint, children }: ClozeRevealChipProps) {
  const say = useText();
  const { isPreview } = useCardSide();
  const [isRevealed, setRevealed] = useState(false);
  const isUnnamed = /^\s*(\[?\.\.\.\]?)?\s*$/.test(hint);
  if (isRevealed) {
    // The answer may hold a sound button, so the button that hides it lies under its text and not around it.
    return (
      <span className="card-cloze relative">
        {children}
        <button
          type="button"
          aria-label={say(texts.hideBlank)}
          className="absolute inset-0"
          onClick={() => setRevealed(false)}
        />
      </span>
    );
  }
  return (
    <button
      type="button"
      disabled={isPreview}
      aria-label={say(texts.revealBlank(isUnnamed ? "" : hint))}
      className="card-blank"
      onClick={() => setRevealed(true)}
    >
      {isUnnamed ? "···" : shownHint}
    </button>
  );
}
