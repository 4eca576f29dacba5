import type { ReactNode } from "react";
import CheckIcon from "~icons/material-symbols/check-rounded";
import CloseIcon from "~icons/material-symbols/close-rounded";
import { useText } from "../../core/ui/useText";
import { pageTexts } from "./pageTexts";

interface SwipeAnswerBarProps {
  onForgot: () => void;
  onRemembered: () => void;
  onCentre: () => void;
  /** The thinking timer. */
  centre: ReactNode;
}

/** Forgot, timer, remembered. The outer buttons grow as the card is dragged to their side. */
export function SwipeAnswerBar({ onForgot, onRemembered, onCentre, centre }: SwipeAnswerBarProps) {
  const say = useText();
  return (
    <div className="flex items-start justify-center gap-[min(1.75rem,5vw)] py-1">
      <SideButton label={say(pageTexts.forgot)} colour="#f43f5e" drag="--drag-left" onTap={onForgot}>
        <CloseIcon />
      </SideButton>
      <button
        type="button"
        aria-label={say(pageTexts.moreRatings)}
        onClick={onCentre}
        className="size-17 transition duration-150 active:scale-92"
      >
        {centre}
      </button>
      <SideButton label={say(pageTexts.remembered)} colour="#22c55e" drag="--drag-right" onTap={onRemembered}>
        <CheckIcon />
      </SideButton>
    </div>
  );
}

interface SideButtonProps {
  label: string;
  colour: string;
  drag: "--drag-left" | "--drag-right";
  onTap: () => void;
  children: ReactNode;
}

function SideButton({ label, colour, drag, onTap, children }: SideButtonProps) {
  return (
    <button
      type="button"
      onClick={onTap}
      className="group flex w-[min(4.25rem,24vw)] flex-col items-center gap-1"
    >
      <span
        className="flex size-[min(3.75rem,18vw)] items-center justify-center rounded-full text-3xl text-white transition-transform duration-100 group-active:[transform:scale(0.9)]"
        style={{
          backgroundColor: colour,
          boxShadow: `0 6px 16px -4px ${colour}80`,
          scale: `calc(1 + 0.15 * var(${drag}, 0))`,
        }}
      >
        {children}
      </span>
      <span className="text-center font-medium text-muted text-xs">{label}</span>
    </button>
  );
}
