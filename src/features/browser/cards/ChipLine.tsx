import type { ReactNode } from "react";
import { classes } from "../../../core/ui/classes";

/** Chips in one line. Those that do not fit are reached with a finger. */
export function ChipLine({ className, children }: { className?: string; children: ReactNode }) {
  return (
    <span
      // The row around it is what the keyboard reaches.
      tabIndex={-1}
      className={classes(
        "pointer-events-auto mask-r-from-[calc(100%-0.75rem)] flex min-w-0 flex-1 gap-1 overflow-x-auto pr-3 overscroll-x-contain [scrollbar-width:none] *:shrink-0 empty:hidden",
        className,
      )}
    >
      {children}
    </span>
  );
}
