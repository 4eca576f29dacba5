import type { ReactNode } from "react";
import "../game.css";

/** The background of all screens of a match. */
export function GameBackdrop({ children }: { children: ReactNode }) {
  return (
    <div className="game relative flex h-full flex-col overflow-hidden bg-page pt-[env(safe-area-inset-top)] text-ink">
      <div
        aria-hidden
        className="pointer-events-none absolute inset-0"
        style={{ backgroundImage: "radial-gradient(120% 60% at 50% 18%, var(--glow), transparent)" }}
      />
      <div className="game-stage relative mx-auto flex min-h-0 w-full max-w-lg flex-1 flex-col">
        {children}
      </div>
    </div>
  );
}
