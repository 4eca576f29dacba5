import type { CSSProperties, ReactNode } from "react";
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
  /** Colours of its own. */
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

/** A choice among several, or a filter that is on or off. */
export function ChoiceChip({ icon, selected, onTap, onLongPress, children }: ChoiceChipProps) {
  return (
    <button
      type="button"
      aria-pressed={selected}
      onClick={onTap}
      // What a long press is to the browser.
      onContextMenu={
        onLongPress &&
        ((event) => {
          event.preventDefault();
          onLongPress();
        })
      }
      className={classes(
        "inline-flex min-h-9 shrink-0 items-center gap-1.5 rounded-full border px-3.5 py-1 font-semibold text-sm transition duration-150 active:scale-95",
        selected ? "border-brand bg-brand-soft text-brand" : "border-line bg-surface text-muted",
      )}
    >
      {icon}
      {children}
    </button>
  );
}
