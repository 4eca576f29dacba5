import CheckIcon from "~icons/material-symbols/check-rounded";
import CrossIcon from "~icons/material-symbols/close-rounded";
import PersonIcon from "~icons/material-symbols/person-rounded";
import AiIcon from "~icons/material-symbols/smart-toy-rounded";
import { classes } from "../../../core/ui/classes";
import { useText } from "../../../core/ui/useText";
import { texts } from "../texts";
import { bringIntoView } from "../view/bringIntoView";
import { GamePressableCard } from "../view/GamePressableCard";

/** How an option looks. `counter` is the learner's choice when they answer after an opponent's mistake. */
export type OptionLook = "neutral" | "selected" | "counter" | "right" | "wrong";

/** Another player who has chosen the option. */
export interface Picker {
  readonly uid: number;
  readonly isAi: boolean;
  readonly label: string;
}

interface GameOptionTileProps {
  letter: string;
  text: string;
  look: OptionLook;
  /** Empty until the round is over. */
  pickers: readonly Picker[];
  /** Saves height, so that all of many options are visible. */
  isLow: boolean;
  isLocked: boolean;
  onTap: () => void;
}

/** A selected option only has a border: a colour would look like a result. */
const looks: Record<OptionLook, string> = {
  neutral: "border-line bg-surface",
  selected: "border-ink bg-raised shadow-[inset_0_0_0_1px_var(--ink)]",
  counter: "border-amber bg-warning-soft text-warning",
  right:
    "border-[#34d399] bg-linear-135 from-[#0b8a5f] to-[#04704b] text-white shadow-[0_8px_20px_-8px_#10b981]",
  wrong:
    "border-[#fb7185] bg-linear-135 from-[#e11d48] to-[#be123c] text-white shadow-[0_8px_20px_-8px_#f43f5e] animate-[shake_450ms]",
};

export function GameOptionTile({ letter, text, look, pickers, isLow, isLocked, onTap }: GameOptionTileProps) {
  const say = useText();
  const isJudged = look === "right" || look === "wrong";
  const Mark = look === "wrong" ? CrossIcon : CheckIcon;
  return (
    <GamePressableCard
      ref={look === "right" ? bringIntoView : undefined}
      aria-pressed={look !== "neutral" && look !== "right"}
      disabled={isLocked}
      onClick={onTap}
      className={classes(
        "flex w-full items-center gap-3 border-[1.5px] px-3 text-left font-bold text-sm",
        "low-when-low scroll-mb-8",
        isLow ? "min-h-[clamp(2.75rem,6dvh,4rem)] py-1" : "min-h-[clamp(3rem,7.5dvh,4.25rem)] py-2",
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
      <span className={classes("min-w-0 flex-1 leading-snug", !isLow && "text-base")}>
        {text}
        {pickers.length > 0 && (
          <span className="mt-1 flex flex-wrap gap-1">
            {pickers.map(({ uid, isAi, label }) => (
              <span
                key={uid}
                className={classes(
                  "flex max-w-full items-center gap-1 rounded-xl px-2 py-0.5 text-xs",
                  isJudged ? "bg-white/20" : "bg-raised text-muted",
                )}
              >
                {isAi ? <AiIcon className="shrink-0" /> : <PersonIcon className="shrink-0" />}
                <span className="line-clamp-2">{label}</span>
                <span className="not-when-narrow shrink-0">
                  {look === "right" ? <CheckIcon /> : <CrossIcon />}
                </span>
              </span>
            ))}
          </span>
        )}
      </span>
      {/* Invisible instead of absent: the text would wrap differently when it appears. */}
      <Mark
        aria-hidden={!isJudged}
        role={isJudged ? "img" : undefined}
        aria-label={isJudged ? say(look === "right" ? texts.rightOption : texts.wrongOption) : undefined}
        className={classes("shrink-0 text-xl", !isJudged && "not-when-narrow invisible")}
      />
    </GamePressableCard>
  );
}
