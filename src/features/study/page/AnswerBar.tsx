import type { ReactNode } from "react";
import BackIcon from "~icons/material-symbols/chevron-left-rounded";
import NextIcon from "~icons/material-symbols/chevron-right-rounded";
import { classes } from "../../../core/ui/classes";
import { useText } from "../../../core/ui/useText";
import { Button } from "../../../core/ui/widgets/Button";
import { IconButton } from "../../../core/ui/widgets/IconButton";
import { texts } from "./texts";

interface AnswerBarProps {
  onPrevious?: () => void;
  onNext?: () => void;
  /** The button in the middle. */
  label: ReactNode;
  onMiddle: () => void;
  /** Keeps its place, so that the card does not change its height. */
  isHidden?: boolean;
}

/** Previous, the main button, next. A direction that leads nowhere is dimmed. */
export function AnswerBar({ onPrevious, onNext, label, onMiddle, isHidden }: AnswerBarProps) {
  const say = useText();
  const side = "size-12 border border-line/70 bg-surface text-2xl";
  return (
    <div
      className={classes(
        "mx-auto flex w-full max-w-[33.75rem] items-center gap-2.5",
        isHidden && "invisible",
      )}
    >
      <IconButton
        icon={<BackIcon />}
        label={say(texts.previous)}
        disabled={!onPrevious}
        onClick={onPrevious}
        className={side}
      />
      <Button wide onClick={onMiddle} className="min-h-12">
        {label}
      </Button>
      <IconButton
        icon={<NextIcon />}
        label={say(texts.next)}
        disabled={!onNext}
        onClick={onNext}
        className={side}
      />
    </div>
  );
}
