import CheckIcon from "~icons/material-symbols/check-rounded";
import CrossIcon from "~icons/material-symbols/close-rounded";
import PersonIcon from "~icons/material-symbols/person-rounded";
import AiIcon from "~icons/material-symbols/smart-toy-rounded";
import { classes } from "../../../core/ui/classes";
import { GamePressableCard } from "../view/GamePressableCard";

/** How an option stands. `counter` is the learner's pick where they take over an answer. */
export type OptionLook = "neutral" | "selected" | "counter" | "right" | "wrong";

interface GameOptionTileProps {
  letter: string;
  text: string;
  look: OptionLook;
  /** Who else has picked it, once that is known. */
  alsoPickedBy?: { isAi: boolean; label: string };
  isLocked: boolean;
  onTap: () => void;
}

const looks: Record<OptionLook, string> = {
  neutral: "border-line bg-surface",
  selected: "border-brand bg-brand-soft text-brand",
  counter: "border-amber bg-warning-soft text-warning",
  right:
    "border-[#34d399] bg-linear-135 from-[#0b8a5f] to-[#04704b] text-white shadow-[0_8px_20px_-8px_#10b981]",
  wrong:
    "border-[#fb7185] bg-linear-135 from-[#e11d48] to-[#be123c] text-white shadow-[0_8px_20px_-8px_#f43f5e] animate-[shake_450ms]",
};

export const optionLetter = (index: number) => "ABCDEF"[index] ?? String(index + 1);

export function GameOptionTile({ letter, text, look, alsoPickedBy, isLocked, onTap }: GameOptionTileProps) {
  const isJudged = look === "right" || look === "wrong";
  const Mark = look === "wrong" ? CrossIcon : CheckIcon;
  return (
    <GamePressableCard
      aria-pressed={look !== "neutral" && look !== "right"}
      disabled={isLocked}
      onClick={onTap}
      className={classes(
        "flex min-h-[clamp(3rem,7.5dvh,4.25rem)] w-full items-center gap-3 border-[1.5px] px-3 py-2 text-left font-bold text-sm",
        looks[look],
      )}
    >
      <span
        className={classes(
          "not-when-narrow flex size-7 shrink-0 items-center justify-center rounded-full border text-xs",
          isJudged
            ? "border-white/50 bg-white/15"
            : look === "neutral"
              ? "border-line text-muted"
              : "border-current",
        )}
      >
        {letter}
      </span>
      <span className="min-w-0 flex-1 text-base leading-snug">
        {text}
        {alsoPickedBy && (
          <span
            className={classes(
              "mt-1 flex w-fit max-w-full items-center gap-1 rounded-full px-2 py-0.5 text-xs",
              isJudged ? "bg-white/20" : "bg-raised text-muted",
            )}
          >
            {alsoPickedBy.isAi ? <AiIcon className="shrink-0" /> : <PersonIcon className="shrink-0" />}
            <span className="truncate">{alsoPickedBy.label}</span>
          </span>
        )}
      </span>
      {/* Its place is kept, or the text would wrap anew. */}
      <Mark className={classes("shrink-0 text-xl", look === "neutral" && "not-when-narrow invisible")} />
    </GamePressableCard>
  );
}
