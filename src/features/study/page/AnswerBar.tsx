import type { MouseEvent, ReactNode } from "react";
import BackIcon from "~icons/material-symbols/chevron-left-rounded";
import NextIcon from "~icons/material-symbols/chevron-right-rounded";
import type { Text } from "../../../core/text/Text";
import { useText } from "../../../core/ui/useText";
import { Button, type ButtonKind } from "../../../core/ui/widgets/Button";
import { IconButton } from "../../../core/ui/widgets/IconButton";
import { sideButton } from "./sideButton";
import { TurnButton } from "./TurnButton";
import { texts } from "./texts";

export interface AnswerBarProps {
  onPrevious?: () => void;
  onNext?: () => void;
  /** The large button in the middle. */
  step: {
    label: Text;
    detail?: Text;
    kind?: ButtonKind;
    onTap: (event: MouseEvent) => void;
    cover?: ReactNode;
  };
  /** Replaces the button for the next card, if the large one already does that. */
  turn?: { isFlipped: boolean; onTap: () => void };
}

/** Buttons for the previous card, the next step, and the next card. */
export function AnswerBar({ onPrevious, onNext, step, turn }: AnswerBarProps) {
  const say = useText();
  return (
    <div className="mx-auto flex w-full max-w-[33.75rem] items-center gap-2.5">
      <IconButton
        icon={<BackIcon />}
        label={say(texts.previous)}
        disabled={!onPrevious}
        onClick={onPrevious}
        className={sideButton}
      />
      <div className="relative w-full">
        <Button wide kind={step.kind} onClick={step.onTap} className="min-h-14 leading-tight">
          <span>
            {say(step.label)}
            {step.detail && <span className="block font-medium text-xs">{say(step.detail)}</span>}
          </span>
        </Button>
        {step.cover}
      </div>
      {turn ? (
        <TurnButton {...turn} />
      ) : (
        <IconButton
          icon={<NextIcon />}
          label={say(texts.next)}
          disabled={!onNext}
          onClick={onNext}
          className={sideButton}
        />
      )}
    </div>
  );
}
