import type { ReactNode } from "react";

/** Lifts its content a little and lets it down again, for ever. */
export function FloatingBob({ children }: { children: ReactNode }) {
  return <span className="inline-flex animate-[bob_1s_ease-in-out_infinite_alternate]">{children}</span>;
}
