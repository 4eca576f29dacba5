import type { ReactNode } from "react";
import { classes } from "../../../core/ui/classes";

/** As many chips as one line has room for: the others would begin a second one, which is out of sight. */
export function ChipLine({ className, children }: { className?: string; children: ReactNode }) {
  return (
    <span
      className={classes("flex max-h-5 flex-wrap gap-x-1 gap-y-3 overflow-hidden empty:hidden", className)}
    >
      {children}
    </span>
  );
}
