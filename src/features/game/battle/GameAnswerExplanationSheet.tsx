import WrongIcon from "~icons/material-symbols/cancel-rounded";
import RightIcon from "~icons/material-symbols/check-circle-rounded";
import KnowledgeIcon from "~icons/material-symbols/lightbulb-rounded";
import LateIcon from "~icons/material-symbols/timer-off-rounded";
import type { GameRoundQuestion } from "../../../core/net/contract/game";
import { optionLetter } from "../../../core/text/choice";
import { sameInBoth, type Text } from "../../../core/text/Text";
import { classes } from "../../../core/ui/classes";
import { scrolledByKey } from "../../../core/ui/scrolledByKey";
import { useText } from "../../../core/ui/useText";
import { Sheet } from "../../../core/ui/widgets/Sheet";
import { texts } from "../texts";
import type { OpenExplanation } from "./GameBattle";

/** The explanation on the card, or the letters of the correct options if it has none. */
function explanationBodyText({ explanation, correctIndexes }: GameRoundQuestion): Text {
  if (explanation.trim()) return sameInBoth(explanation.trim());
  return texts.correctOption(correctIndexes.map(optionLetter).join(", "));
}

export function GameAnswerExplanationSheet({ question, mistake }: OpenExplanation) {
  const say = useText();
  const [Icon, title] = !mistake
    ? [KnowledgeIcon, texts.knowledgeCard]
    : mistake.isTimedOut
      ? [LateIcon, texts.timeOut]
      : [WrongIcon, texts.wrongAnswer];
  return (
    <Sheet
      title={
        <span className="flex items-center gap-3">
          <span
            className={classes(
              "flex size-9 items-center justify-center rounded-xl text-xl",
              mistake ? "bg-danger-soft text-danger" : "bg-warning-soft text-warning",
            )}
          >
            <Icon />
          </span>
          {say(title)}
        </span>
      }
    >
      {question.correctIndexes.map((index) => (
        <p key={index} className="mb-2 flex items-center gap-2 font-bold text-base text-success">
          <RightIcon className="shrink-0 text-xl" />
          {question.options[index]}
        </p>
      ))}
      <p
        ref={scrolledByKey}
        className="max-h-56 overflow-y-auto overscroll-y-contain whitespace-pre-line rounded-2xl bg-raised px-4 py-3 text-base"
      >
        {say(explanationBodyText(question))}
      </p>
    </Sheet>
  );
}
