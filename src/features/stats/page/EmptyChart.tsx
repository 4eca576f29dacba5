import type { ReactNode } from "react";

/** Shown instead of a chart without data. */
export function EmptyChart({ children }: { children: ReactNode }) {
  return (
    <p className="flex min-h-30 items-center justify-center rounded-2xl bg-raised/50 px-6 text-center text-muted text-sm">
      {children}
    </p>
  );
}
