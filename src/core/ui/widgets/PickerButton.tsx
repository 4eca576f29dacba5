import type { ReactNode } from "react";
import DownIcon from "~icons/material-symbols/keyboard-arrow-down-rounded";

interface PickerButtonProps {
  icon: ReactNode;
  colour?: string;
  /** The name of the setting. */
  caption: string;
  value: string;
  onTap: () => void;
}

/** Shows the selected value. A tap opens the choice. */
export function PickerButton({
  icon,
  colour = "var(--brand-text)",
  caption,
  value,
  onTap,
}: PickerButtonProps) {
  return (
    <button
      type="button"
      aria-haspopup="dialog"
      onClick={onTap}
      className="@container flex min-h-11 min-w-0 items-center gap-1.5 rounded-2xl border border-line bg-surface px-2.5 py-1.5 text-left transition-colors active:bg-raised"
    >
      <span className="@max-[8.5rem]:hidden shrink-0 text-xl" style={{ color: colour }}>
        {icon}
      </span>
      <span className="min-w-0 flex-1 text-xs leading-tight">
        <span className="block truncate text-muted">{caption}</span>
        <span className="block truncate font-semibold text-sm leading-tight">{value}</span>
      </span>
      <DownIcon className="shrink-0 text-lg text-muted" />
    </button>
  );
}
