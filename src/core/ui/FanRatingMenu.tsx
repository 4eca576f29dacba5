import { type CSSProperties, useEffect, useEffectEvent, useRef, useState } from "react";
import CheckIcon from "~icons/material-symbols/check-rounded";
import CloseIcon from "~icons/material-symbols/close-rounded";
import { clamp } from "../text/clamp";
import type { Text } from "../text/Text";
import { commonTexts } from "./commonTexts";
import { useText } from "./useText";

export interface FanRatingOption<Key extends string = string> {
  key: Key;
  label: Text;
  emoji: string;
  colour: string;
}

interface FanRatingMenuProps<Key extends string> {
  /** The name for screen readers. */
  label: string;
  /** Three options, on an arc from left to right. */
  options: readonly FanRatingOption<Key>[];
  onSelected: (key: Key) => void;
  onDismissed: () => void;
}

/** All sizes are relative to the menu's width. */
function fanRatingLayout(screenWidth: number) {
  const width = clamp(screenWidth - 32, 280, 400);
  const unit = width / 560;
  const bubble = clamp(118 * unit, 58, 84);
  const centres = [150, 90, 30].map((degrees) => {
    const angle = (degrees * Math.PI) / 180;
    return { x: (280 + 196 * Math.cos(angle)) * unit, y: (350 - 196 * Math.sin(angle)) * unit };
  });
  return { width, height: 400 * unit, unit, bubble, labelSize: clamp(0.2 * bubble, 12, 15), centres };
}

const enterMs = 320;
const leaveMs = 200;
const showChoiceMs = 200;

/** A full-screen menu with three options, which fan out as bubbles. */
export function FanRatingMenu<Key extends string>({
  label,
  options,
  onSelected,
  onDismissed,
}: FanRatingMenuProps<Key>) {
  const say = useText();
  const menu = useRef<HTMLDivElement>(null);
  // If the menu was opened by keyboard, the focus returns there.
  const [opener] = useState(() => document.querySelector<HTMLElement>(":focus-visible"));
  const [isShown, setShown] = useState(false);
  /** Set once, with or without a selected option. Then the menu closes. */
  const [end, setEnd] = useState<{ selected?: Key }>();
  const { width, height, bubble, labelSize, centres } = fanRatingLayout(window.innerWidth);

  useEffect(() => {
    const frame = requestAnimationFrame(() => setShown(true));
    return () => cancelAnimationFrame(frame);
  }, []);
  useEffect(() => {
    menu.current?.focus();
    return () => opener?.focus();
  }, [opener]);
  const reportEnd = useEffectEvent(() =>
    end?.selected === undefined ? onDismissed() : onSelected(end.selected),
  );
  useEffect(() => {
    if (!end) return;
    const stayMs = end.selected === undefined ? 0 : showChoiceMs;
    let isReported = false;
    const report = () => {
      isReported = true;
      reportEnd();
    };
    const leaveTimer = setTimeout(() => setShown(false), stayMs);
    const endTimer = setTimeout(report, stayMs + leaveMs);
    return () => {
      clearTimeout(leaveTimer);
      clearTimeout(endTimer);
      // The back button closes the menu at once. An option that already has its check mark still counts.
      if (!isReported && end.selected !== undefined) report();
    };
  }, [end]);

  const dismiss = () => setEnd((previous) => previous ?? {});

  return (
    <div
      ref={menu}
      role="dialog"
      aria-modal
      aria-label={label}
      tabIndex={-1}
      onKeyDown={({ key }) => key === "Escape" && dismiss()}
      className="absolute inset-0 z-30 bg-black/20 outline-none backdrop-blur-sm transition-opacity duration-200"
      style={{ opacity: isShown ? 1 : 0 }}
    >
      <button
        type="button"
        aria-hidden
        tabIndex={-1}
        onClick={dismiss}
        className="absolute inset-0 size-full cursor-default"
      />
      <div className="absolute bottom-6 left-1/2 -translate-x-1/2" style={{ width, height }}>
        {options.map((option, index) => {
          const centre = centres[index] ?? { x: width / 2, y: 0 };
          const isSelected = option.key === end?.selected;
          const place: CSSProperties = {
            left: centre.x - bubble / 2,
            top: centre.y - bubble / 2,
            width: bubble,
            transform: isShown
              ? "none"
              : `translate(${width / 2 - centre.x}px, ${height - centre.y}px) scale(0.35)`,
            opacity: isShown ? 1 : 0,
            transition: `transform ${enterMs}ms var(--ease-out-back) ${index * 45}ms, opacity 180ms ${index * 45}ms`,
          };
          return (
            <button
              key={option.key}
              type="button"
              disabled={end !== undefined}
              onClick={() => setEnd({ selected: option.key })}
              className="absolute flex flex-col items-center gap-1.5"
              style={place}
            >
              <span
                className="relative flex items-center justify-center rounded-full border-2 bg-surface transition-transform duration-180 active:scale-106"
                style={{
                  width: bubble,
                  height: bubble,
                  borderColor: option.colour,
                  fontSize: bubble * 0.46,
                  transform: isSelected ? "scale(1.12)" : undefined,
                  boxShadow: isSelected ? `0 0 14px 1px ${option.colour}59` : undefined,
                }}
              >
                {option.emoji}
                {isSelected && (
                  <span
                    className="absolute -right-0.5 -bottom-0.5 flex items-center justify-center rounded-full text-white"
                    style={{ width: bubble * 0.36, height: bubble * 0.36, backgroundColor: option.colour }}
                  >
                    <CheckIcon style={{ fontSize: bubble * 0.22 }} />
                  </span>
                )}
              </span>
              <span
                className="rounded-full bg-surface px-2 font-bold text-ink"
                style={{ fontSize: labelSize }}
              >
                {say(option.label)}
              </span>
            </button>
          );
        })}
        <button
          type="button"
          onClick={dismiss}
          className="absolute inset-x-0 -bottom-4 flex items-center justify-center gap-1 py-2 text-ink text-xs"
        >
          <CloseIcon className="text-sm" />
          {say(commonTexts.tapOutsideToClose)}
        </button>
      </div>
    </div>
  );
}
