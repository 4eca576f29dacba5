import { type CSSProperties, type ReactNode, useLayoutEffect, useRef } from "react";
import { classes } from "../classes";

export type ChipTone = "brand" | "neutral" | "success" | "warning" | "danger" | "teal";

const tones: Record<ChipTone, string> = {
  brand: "bg-brand-soft text-brand",
  neutral: "bg-raised text-muted",
  success: "bg-success-soft text-success",
  warning: "bg-warning-soft text-warning",
  danger: "bg-danger-soft text-danger",
  teal: "bg-teal-soft text-teal",
};

interface ChipProps {
  icon?: ReactNode;
  tone?: ChipTone;
  /** Custom colours. */
  style?: CSSProperties;
  children: ReactNode;
}

/** A small label. */
export function Chip({ icon, tone = "neutral", style, children }: ChipProps) {
  return (
    <span
      style={style}
      className={classes(
        "inline-flex min-w-0 max-w-full items-center gap-1 rounded-full px-2 py-0.5 font-semibold text-xs",
        tones[tone],
      )}
    >
      {icon}
      <span className="truncate">{children}</span>
    </span>
  );
}

interface ChoiceChipProps {
  icon?: ReactNode;
  selected: boolean;
  onTap: () => void;
  onLongPress?: () => void;
  children: ReactNode;
}

/** One of several options, or a filter that is on or off. */
export function ChoiceChip({ icon, selected, onTap, onLongPress, children }: ChoiceChipProps) {
  return (
    <button
      type="button"
      aria-pressed={selected}
      onClick={onTap}
      // Browsers report a long press as `contextmenu`.
      onContextMenu={
        onLongPress &&
        ((event) => {
          event.preventDefault();
          onLongPress();
        })
      }
      className={classes(
        // Extends the touch area above and below.
        "relative inline-flex min-h-9 shrink-0 items-center gap-1.5 rounded-full border px-3.5 py-1 font-semibold text-sm transition duration-150 after:absolute after:-inset-y-1.25 after:inset-x-0 active:scale-95",
        selected ? "border-brand bg-brand-soft text-brand" : "border-line bg-surface text-muted",
      )}
    >
      {icon}
      {children}
    </button>
  );
}

/** The horizontal padding of the row, in pixels. */
const edge = 16;

interface ChipRowProps {
  /** The name for screen readers. */
  label?: string;
  className?: string;
  children: ReactNode;
}

/** A row of options that scrolls horizontally. The selected one is always visible. */
export function ChipRow({ label, className, children }: ChipRowProps) {
  const rowRef = useRef<HTMLFieldSetElement>(null);
  const lastSelected = useRef<Element>(null);
  useLayoutEffect(() => {
    const row = rowRef.current!;
    const selectedChip = row.querySelector('[aria-pressed="true"]');
    if (!selectedChip || selectedChip === lastSelected.current) return;
    lastSelected.current = selectedChip;
    const [chipBox, rowBox] = [selectedChip, row].map((element) => element.getBoundingClientRect()) as [
      DOMRect,
      DOMRect,
    ];
    row.scrollLeft +=
      Math.min(chipBox.left - edge - rowBox.left, 0) + Math.max(chipBox.right + edge - rowBox.right, 0);
  });
  return (
    <fieldset
      ref={rowRef}
      aria-label={label}
      className={classes(
        "-mx-4 flex min-w-0 gap-2 overflow-x-auto px-4 py-1 [scrollbar-width:none] usual:-my-0.5",
        className,
      )}
    >
      {children}
    </fieldset>
  );
}
