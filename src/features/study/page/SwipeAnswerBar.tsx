import { type ReactNode, type Ref, useImperativeHandle, useRef } from "react";
import CheckIcon from "~icons/material-symbols/check-rounded";
import CloseIcon from "~icons/material-symbols/close-rounded";
import { useText } from "../../../core/ui/useText";
import { Rating } from "../../schedule/Rating";
import { ratingLooks } from "../../schedule/ratingLooks";
import type { SwipeDirection } from "./swipeDirection";
import { texts } from "./texts";

export interface SwipeAnswerBarHandle {
  /** Animates the button that has the same effect as a swipe in this direction. */
  confirm(direction: SwipeDirection): void;
}

interface SwipeAnswerBarProps {
  ref: Ref<SwipeAnswerBarHandle>;
  onForgot: () => void;
  onRemembered: () => void;
  onCentre: () => void;
  /** The thinking timer. */
  centre: ReactNode;
  isFlipped: boolean;
}

const pop: Keyframe[] = [{}, { transform: "scale(1.18)", offset: 0.35 }, {}];

/** "Forgot", the timer, and "remembered". The outer buttons grow as the card is dragged to their side. */
export function SwipeAnswerBar({
  ref,
  onForgot,
  onRemembered,
  onCentre,
  centre,
  isFlipped,
}: SwipeAnswerBarProps) {
  const say = useText();
  const forgot = useRef<HTMLSpanElement>(null);
  const remembered = useRef<HTMLSpanElement>(null);
  useImperativeHandle(ref, () => ({
    confirm(direction) {
      const button = { left: forgot, right: remembered, down: remembered, up: undefined }[direction];
      button?.current?.animate(pop, 260);
    },
  }));
  return (
    <div className="flex items-start justify-center gap-[min(1.75rem,5vw)] py-1">
      <SideButton
        face={forgot}
        label={say(texts.forgot)}
        colour={ratingLooks[Rating.again].colour}
        isSoft={!isFlipped}
        drag="left"
        onTap={onForgot}
      >
        <CloseIcon />
      </SideButton>
      <button
        type="button"
        aria-label={say(texts.moreRatings)}
        onClick={onCentre}
        className="flex w-[min(4.25rem,24vw)] flex-col items-center gap-1 transition duration-150 active:scale-92"
      >
        <span className="size-[min(3.75rem,18vw)]">{centre}</span>
        <span className="text-center text-muted text-xs">{say(texts.moreRatings)}</span>
      </button>
      <SideButton
        face={remembered}
        label={say(texts.remembered)}
        colour={ratingLooks[Rating.good].colour}
        isSoft={!isFlipped}
        drag="right"
        onTap={onRemembered}
      >
        <CheckIcon />
      </SideButton>
    </div>
  );
}

interface SideButtonProps {
  face: Ref<HTMLSpanElement>;
  label: string;
  colour: string;
  isSoft: boolean;
  drag: "left" | "right";
  onTap: () => void;
  children: ReactNode;
}

function SideButton({ face, label, colour, isSoft, drag, onTap, children }: SideButtonProps) {
  return (
    <button
      type="button"
      onClick={onTap}
      className="group flex w-[min(4.25rem,24vw)] flex-col items-center gap-1"
    >
      <span
        ref={face}
        data-drag={drag}
        className="flex size-[min(3.75rem,18vw)] items-center justify-center rounded-full text-3xl transition duration-100 group-active:[transform:scale(0.9)]"
        style={{
          color: isSoft ? colour : "#fff",
          backgroundColor: isSoft ? `color-mix(in srgb, ${colour} 14%, var(--surface))` : colour,
          boxShadow: isSoft ? undefined : `0 6px 16px -4px ${colour}80`,
          scale: "calc(1 + 0.15 * var(--drag, 0))",
        }}
      >
        {children}
      </span>
      <span className="text-center font-medium text-muted text-xs">{label}</span>
    </button>
  );
}
