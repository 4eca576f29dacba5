import type { ReactNode } from "react";
import CounterIcon from "~icons/material-symbols/bolt-rounded";
import MultipleIcon from "~icons/material-symbols/checklist-rounded";
import WarningIcon from "~icons/material-symbols/warning-rounded";
import { classes } from "../../../core/ui/classes";
import { useText } from "../../../core/ui/useText";
import { Spinner } from "../../../core/ui/widgets/Button";
import { Chip } from "../../../core/ui/widgets/Chip";
import { texts } from "../texts";

/** The state of a question, as the learner sees it. */
export interface QuestionMoment {
  /** The learner cannot answer now. */
  isLocked: boolean;
  /** Says whose turn it is. */
  turn?: string;
  /** Another player is answering, or the learner has answered. */
  isJudging: boolean;
  /** The round is over. The solution is shown, unless a teammate may still try the question. */
  isOver: boolean;
  /** The result of the player whose turn it was. */
  verdict?: { isRight: boolean; text: string };
  /** Who may answer after the other player's mistake. */
  intercept?: "mine" | "theirs";
}

interface GameQuestionHeaderProps {
  moment: QuestionMoment;
  isMultiple: boolean;
  /** The countdown, on the right. */
  ring: ReactNode;
}

/** The status has priority. If both do not fit, the type of the question wraps into a hidden line. */
export function GameQuestionHeader({ moment, isMultiple, ring }: GameQuestionHeaderProps) {
  const say = useText();
  return (
    <header className="flex shrink-0 items-center gap-2">
      <span className="flex h-6 min-w-0 flex-1 flex-row-reverse flex-wrap justify-end gap-x-2 overflow-hidden *:h-6 *:items-center">
        <span role="status" className="flex max-w-full">
          <Status {...moment} />
        </span>
        <span className="flex max-w-full">
          <Chip
            tone="brand"
            icon={isMultiple ? <MultipleIcon /> : <span className="size-2 shrink-0 rounded-full bg-brand" />}
          >
            {say(isMultiple ? texts.multipleChoice : texts.singleChoice)}
          </Chip>
        </span>
      </span>
      <span className={classes("h-11", moment.isOver && "not-when-low")}>{ring}</span>
    </header>
  );
}

function Status({ isLocked, turn, isJudging, isOver, verdict, intercept }: QuestionMoment) {
  const say = useText();
  if (verdict) return <Chip tone={verdict.isRight ? "success" : "danger"}>{verdict.text}</Chip>;
  if (intercept)
    return (
      <Chip
        tone={intercept === "mine" ? "warning" : "danger"}
        icon={intercept === "mine" ? <CounterIcon /> : <WarningIcon />}
      >
        {say(intercept === "mine" ? texts.counter : texts.opponentCounters)}
      </Chip>
    );
  if (!isLocked || !isJudging || isOver)
    return turn && <Chip tone={isLocked ? "neutral" : "success"}>{turn}</Chip>;
  return (
    <span className="flex min-w-0 items-center gap-1.5 font-semibold text-muted text-xs">
      <span className="not-when-narrow flex">
        <Spinner />
      </span>
      <span className="truncate">{turn ?? say(texts.judging)}</span>
    </span>
  );
}
