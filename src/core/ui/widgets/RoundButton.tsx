import type { ReactNode } from "react";
import { classes } from "../classes";
import { PulseRing } from "./PulseRing";

interface RoundButtonProps {
  icon: ReactNode;
  label: string;
  kind?: "main";
  /** Whether something plays or is recorded. */
  isLive?: boolean;
  disabled?: boolean;
  onClick: () => void;
}

/** A round button with its name below, since icons alone are hard to understand. */
export function RoundButton({ icon, label, kind, isLive, disabled, onClick }: RoundButtonProps) {
  return (
    <button
      type="button"
      disabled={disabled}
      onClick={onClick}
      className="flex w-1/3 flex-col items-center gap-1.5 text-muted text-xs transition active:scale-95 disabled:opacity-40"
    >
      <span
        className={classes(
          "relative isolate size-14 rounded-full text-2xl",
          kind === "main" ? "text-on-brand" : "text-ink",
        )}
      >
        {isLive && <PulseRing />}
        <span
          className={classes(
            "flex size-full items-center justify-center rounded-full",
            kind === "main" ? "bg-brand shadow-md" : "bg-raised",
          )}
        >
          {icon}
        </span>
      </span>
      {label}
    </button>
  );
}
