import AiIcon from "~icons/material-symbols/smart-toy-rounded";
import { classes } from "../../../core/ui/classes";

export type Side = "mine" | "theirs";

interface LetterAvatarProps {
  name: string;
  side: Side;
  /** One of the server's own players. */
  isAi?: boolean;
  className?: string;
}

/** Emoji and rare letters are two units long. */
const firstLetter = (name: string) => [...name.trim()][0]?.toUpperCase() ?? "?";

/** A player's letter in a ring of the side's colours. It is three times as large as the text around it. */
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
