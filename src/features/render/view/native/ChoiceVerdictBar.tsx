import { useId, useState } from "react";
import CorrectIcon from "~icons/material-symbols/check-rounded";
import WrongIcon from "~icons/material-symbols/close-rounded";
import ChevronIcon from "~icons/material-symbols/keyboard-arrow-down-rounded";
import UnansweredIcon from "~icons/material-symbols/question-mark-rounded";
import { classes } from "../../../../core/ui/classes";
import { useText } from "../../../../core/ui/useText";
import type { ChoiceOptionSegment } from "../../contentTokens";
import { isRightChoice } from "../../isRightChoice";
import { useCardSide } from "../media/CardSideContext";
import { ChoiceOptionGroup } from "./ChoiceOptionGroup";
import { texts } from "./texts";

const verdicts = {
  correct: {
    text: texts.correct,
    Icon: CorrectIcon,
    box: "border-success/40 bg-success-soft",
    ink: "text-success",
    badge: "bg-success text-surface",
  },
  incorrect: {
    text: texts.incorrect,
    Icon: WrongIcon,
    box: "border-danger/40 bg-danger-soft",
    ink: "text-danger",
    badge: "bg-danger text-surface",
  },
  unanswered: {
    text: texts.unanswered,
    Icon: UnansweredIcon,
    box: "border-line bg-raised/50",
    ink: "text-muted",
    badge: "bg-muted/20 text-muted",
  },
};

/** Shows whether the picked options are right. The options are collapsed below. */
export function ChoiceVerdictBar({ options }: { options: readonly ChoiceOptionSegment[] }) {
  const say = useText();
  const listId = useId();
  const { picked } = useCardSide();
  const [isOpen, setOpen] = useState(false);
  const right = options.filter((option) => option.isCorrect).map((option) => option.label);
  const verdict =
    verdicts[
      !picked.isSettled ? "unanswered" : isRightChoice(options, picked.labels) ? "correct" : "incorrect"
    ];
  return (
    <div className={classes("my-2 overflow-hidden rounded-2xl border", verdict.box)}>
      <button
        type="button"
        aria-expanded={isOpen}
        aria-controls={listId}
        onClick={() => setOpen(!isOpen)}
        className="flex min-h-12 w-full items-center gap-3 px-3 py-2.5 text-left text-sm"
      >
        <span
          className={classes(
            "flex size-7 shrink-0 items-center justify-center rounded-full text-lg",
            verdict.badge,
          )}
        >
          <verdict.Icon />
        </span>
        <span className="flex min-w-0 flex-1 flex-wrap items-center gap-x-2.5 gap-y-1">
          <span className={classes("flex-1 whitespace-nowrap font-bold text-sm", verdict.ink)}>
            {say(verdict.text)}
          </span>
          <span className="flex items-center text-muted text-xs">
            {say(isOpen ? texts.collapseOptions : texts.viewOptions)}
            <ChevronIcon
              className={classes("text-lg transition-transform duration-200", isOpen && "rotate-180")}
            />
          </span>
          <span className="flex w-full flex-wrap items-center gap-x-2.5 gap-y-1">
            {verdict === verdicts.incorrect && (
              <span className="font-medium text-danger">
                {say(texts.yourChoice(picked.labels.toSorted().join(" ")))}
              </span>
            )}
            <span
              className={classes(
                "font-bold text-success",
                verdict !== verdicts.correct && "rounded-lg bg-success-soft px-2 py-0.5",
              )}
            >
              {say(texts.correctAnswer(right.join(" ")))}
            </span>
          </span>
        </span>
      </button>
      {isOpen && (
        <div id={listId} className="border-line/60 border-t px-2.5">
          <ChoiceOptionGroup options={options} />
        </div>
      )}
    </div>
  );
}
