import type { ReactNode } from "react";

/** Shown above the question, with information about the round. */
export function GameBanner({ colour, children }: { colour: string; children: ReactNode }) {
  return (
    <div
      className="mb-2.5 flex shrink-0 items-center gap-2 rounded-xl border px-3 py-2 font-bold text-sm"
      style={{
        borderColor: `color-mix(in srgb, ${colour} 35%, transparent)`,
        backgroundColor: `color-mix(in srgb, ${colour} 14%, var(--surface))`,
      }}
    >
      {children}
    </div>
  );
}
