import type { ReactNode } from "react";

/** In the place of a chart for which there is no data. */
export function EmptyChart({ children }: { children: ReactNode }) {
  return (
    <p className="flex min-h-30 items-center justify-center rounded-2xl bg-raised/50 px-6 text-center text-muted text-sm">
      {children}
    </p>
  );
}
