import type { ReactNode } from "react";
import { classes } from "../classes";

interface GlowHaloProps {
  isActive: boolean;
  colour: string;
  /** A round element. */
  children: ReactNode;
}

/** A pulsing glow around an element. */
export function GlowHalo({ isActive, colour, children }: GlowHaloProps) {
  return (
    <span className="relative inline-flex">
      <span
        aria-hidden
        className={classes(
          "absolute inset-0 rounded-full transition-opacity duration-260 ease-out",
          !isActive && "opacity-0",
        )}
      >
        <span
          className="absolute inset-0 animate-[halo_950ms_ease-in-out_infinite_alternate] rounded-full"
          style={{
            boxShadow: `0 0 15px 3px color-mix(in srgb, ${colour} 55%, transparent)`,
            animationPlayState: isActive ? "running" : "paused",
          }}
        />
      </span>
      <span className="relative inline-flex">{children}</span>
    </span>
  );
}
