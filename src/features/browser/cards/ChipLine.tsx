import type { ReactNode } from "react";
import { classes } from "../../../core/ui/classes";
import { scrolledByKey } from "../../../core/ui/scrolledByKey";

/** Chips in one row, which scrolls if they do not fit. */
export function ChipLine({ className, children }: { className?: string; children: ReactNode }) {
  return (
    <span
      ref={scrolledByKey}
      className={classes(
        "pointer-events-auto mask-r-from-[calc(100%-0.75rem)] flex min-w-0 flex-1 gap-1 overflow-x-auto pr-3 overscroll-x-contain [scrollbar-width:none] *:shrink-0 empty:hidden",
        className,
      )}
    >
      {children}
    </span>
  );
}
