import { classes } from "../../../../core/ui/classes";
import { useText } from "../../../../core/ui/useText";
import type { ChoiceOptionSegment } from "../../contentTokens";
import { useCardSide } from "../media/CardSideContext";
import { TokenText } from "./FlowText";
import { texts } from "./texts";

type OptionLook = "neutral" | "picked" | "correct" | "wrong";

const rows: Record<OptionLook, string> = {
  neutral: "border-line bg-surface",
  picked: "border-brand bg-brand-soft",
  correct: "border-success bg-success-soft",
  wrong: "border-danger bg-danger-soft",
};

const badges: Record<OptionLook, string> = {
  neutral: "bg-raised text-muted",
  picked: "bg-brand text-on-brand",
  correct: "bg-success text-surface",
  wrong: "bg-danger text-surface",
};

/** Right and wrong show on the answer side or once the choice is settled, if a right option is known. */
function optionLook(
  { label, isCorrect }: ChoiceOptionSegment,
  labels: readonly string[],
  isRevealed: boolean,
) {
  const isPicked = labels.includes(label);
  if (!isRevealed) return isPicked ? "picked" : "neutral";
  if (isCorrect) return "correct";
  return isPicked ? "wrong" : "neutral";
}

/** The options of a choice question. If several are right, a second tap on an option unpicks it. */
export function ChoiceOptionGroup({ options }: { options: readonly ChoiceOptionSegment[] }) {
  const say = useText();
  const { isAnswerSide, isPreview, picked, onOptionSelected } = useCardSide();
  const { labels, isSettled } = picked;
  const rightCount = options.filter((option) => option.isCorrect).length;
  const isRevealed = rightCount > 0 && (isSettled || isAnswerSide);
  return (
    <>
      {rightCount > 1 && !isRevealed && !isPreview && (
        <p className="mt-2 text-muted text-sm">{say(texts.pickSeveral)}</p>
      )}
      <ul className="my-2 flex flex-col gap-2">
        {options.map((option) => {
          const look = optionLook(option, labels, isRevealed);
          return (
            <li
              key={option.label}
              className={classes(
                "relative flex min-h-12 items-center gap-3 rounded-2xl border px-3 py-2.5 text-left transition-colors duration-200",
                rows[look],
                look !== "neutral" && "font-semibold",
              )}
            >
              <span
                aria-hidden
                className={classes(
                  "flex size-7 shrink-0 items-center justify-center self-start rounded-full font-bold text-sm transition-colors duration-200",
                  badges[look],
                )}
              >
                {option.label}
              </span>
              {/* The button reads out plain text. Other content, such as sounds, stays accessible. */}
              <div
                aria-hidden={option.tokens.every(({ kind }) => kind === "text") || undefined}
                className="min-w-0 flex-1"
              >
                <TokenText tokens={option.tokens} />
              </div>
              {/* Covers the text, but not its sound buttons: an option may be a sound. */}
              <button
                type="button"
                aria-label={`${option.label}. ${option.text}`}
                aria-pressed={labels.includes(option.label)}
                disabled={isSettled || isAnswerSide || isPreview}
                onClick={() => onOptionSelected?.(option, options)}
                className="absolute inset-0 rounded-2xl"
              />
            </li>
          );
        })}
      </ul>
    </>
  );
}
