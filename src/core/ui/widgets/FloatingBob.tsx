import type { ReactNode } from "react";

/** Moves its content up and down endlessly. */
export function FloatingBob({ children }: { children: ReactNode }) {
  return <span className="inline-flex animate-[bob_1s_ease-in-out_infinite_alternate]">{children}</span>;
}
