import type { ReactNode } from "react";
import ForwardIcon from "~icons/material-symbols/chevron-right-rounded";

/** The link at the right of a section's title, which opens more of the section. */
export function SectionLink({ onTap, children }: { onTap: () => void; children: ReactNode }) {
  return (
    <button
      type="button"
      onClick={onTap}
      className="-my-2 flex min-h-11 min-w-11 shrink-0 items-center justify-end rounded-lg font-semibold text-muted text-sm tabular-nums focus-visible:-outline-offset-2"
    >
      {children}
      <ForwardIcon className="text-lg" />
    </button>
  );
}
