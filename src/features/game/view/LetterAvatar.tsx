import AiIcon from "~icons/material-symbols/smart-toy-rounded";
import { classes } from "../../../core/ui/classes";

export type Side = "mine" | "theirs";

interface LetterAvatarProps {
  name: string;
  side: Side;
  /** An AI player. */
  isAi?: boolean;
  className?: string;
}

/** Spreads the name into characters: `name[0]` would cut emoji and rare letters in half. */
const firstLetter = (name: string) => [...name.trim()][0]?.toUpperCase() ?? "?";

/** The first letter of a player's name in a coloured ring, at three times the font size. */
export function LetterAvatar({ name, side, isAi, className }: LetterAvatarProps) {
  return (
    <span
      aria-hidden
      className={classes(
        "inline-flex size-[3em] shrink-0 rounded-full p-[0.16em]",
        "bg-linear-135",
        side === "mine"
          ? "from-(--mine-from) to-(--mine-to) text-(--mine)"
          : "from-(--theirs-from) to-(--theirs-to) text-(--theirs)",
        className,
      )}
    >
      <span className="flex size-full items-center justify-center rounded-full bg-surface font-black">
        <span className="flex text-[1.15em] leading-none">{isAi ? <AiIcon /> : firstLetter(name)}</span>
      </span>
    </span>
  );
}
