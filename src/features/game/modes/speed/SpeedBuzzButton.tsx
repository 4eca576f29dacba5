import { useLayoutEffect } from "react";
import BoltIcon from "~icons/material-symbols/bolt-rounded";
import ClockIcon from "~icons/material-symbols/timer-outline-rounded";
import { type Atom, useAtomValue } from "../../../../core/state/atom";
import { blockDoubleTap } from "../../../../core/ui/doubleTap";
import { useText } from "../../../../core/ui/useText";
import { texts } from "../../texts";
import type { Countdown } from "../GameModeController";
import "./buzz.css";

interface SpeedBuzzButtonProps {
  countdown: Atom<Countdown>;
  /** The tap was sent, and the server has not responded yet. */
  isBuzzing: boolean;
  onBuzz: () => void;
}

/** The whole panel is the button, so that a fast tap needs no aim. */
export function SpeedBuzzButton({ countdown, isBuzzing, onBuzz }: SpeedBuzzButtonProps) {
  const say = useText();
  const { left } = useAtomValue(countdown);
  // The options replace this button. The second tap of a double tap would select one.
  useLayoutEffect(() => blockDoubleTap, []);
  return (
    <button
      type="button"
      disabled={isBuzzing}
      // `click` comes late, when the finger is lifted. With `detail` 0, it comes from the keyboard.
      onPointerDown={onBuzz}
      onClick={({ detail }) => detail === 0 && onBuzz()}
      className="buzz-panel absolute bg-surface inset-x-4 bottom-[max(0.5rem,env(safe-area-inset-bottom))] flex touch-manipulation flex-col items-center gap-[3cqh] overflow-hidden rounded-3xl border border-line/60 px-3 py-[3cqh]"
    >
      <span className="buzz-face relative flex items-center justify-center">
        <span aria-hidden className="buzz-pulse" />
        <span aria-hidden className="buzz-pulse [animation-delay:-900ms]" />
        <span aria-hidden className="buzz-ring" />
        <span className="relative flex size-full flex-col items-center justify-center rounded-full bg-linear-135 from-[#f59e0b] to-[#e11d48] text-white shadow-[inset_0_2px_0_rgb(255_255_255/0.4),0_10px_24px_-8px_#e11d48]">
          <BoltIcon className="text-4xl" />
          <span className="font-black text-xl leading-none">{say(texts.buzz)}</span>
          <span className="not-when-low mt-1.5 rounded-full bg-black/30 px-2 py-0.5 font-semibold text-[0.6875rem]">
            {say(texts.buzzHint)}
          </span>
        </span>
      </span>
      <span
        role="timer"
        className="flex items-center gap-1.5 rounded-full bg-raised px-3 py-1.5 text-center font-bold text-sm tabular-nums"
      >
        <ClockIcon className="shrink-0 text-base" />
        {say(isBuzzing ? texts.buzzing : texts.buzzSeconds(left))}
      </span>
    </button>
  );
}
