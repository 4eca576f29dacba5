import { type ReactNode, useLayoutEffect, useRef, useState } from "react";
import CounterIcon from "~icons/material-symbols/bolt-rounded";
import MultipleIcon from "~icons/material-symbols/checklist-rounded";
import WarningIcon from "~icons/material-symbols/warning-rounded";
import type { GameRoundQuestion } from "../../../core/net/contract/game";
import { optionLetter } from "../../../core/text/choice";
import { classes } from "../../../core/ui/classes";
import { fadeCutEnd } from "../../../core/ui/fadeCutEnd";
import { takeLostFocus } from "../../../core/ui/navigator/focusTitle";
import { useText } from "../../../core/ui/useText";
import { Spinner } from "../../../core/ui/widgets/Button";
import { Chip } from "../../../core/ui/widgets/Chip";
import { isMultipleChoice } from "../match/GameSessionState";
import { texts } from "../texts";
import { GameOptionTile, type OptionLook, type Picker } from "./GameOptionTile";
import "./battle.css";

interface GameRoundQuestionCardProps {
  question: GameRoundQuestion;
  /** At the right of its header. */
  ring: ReactNode;
  /** What the learner has picked. */
  selected: readonly number[];
  /** They cannot answer now. */
  isLocked: boolean;
  /** Whose turn it is, where they take turns. */
  turn?: string;
  /** Somebody else answers, or the answer was given. */
  isJudging: boolean;
  /** The round is over: now is shown what was right, where that is known already. */
  isOver: boolean;
  /** What the learner has picked was wrong, and others may still answer. */
  hasMissed: boolean;
  /** Of whoever had the turn. */
  verdict?: { isRight: boolean; text: string };
  /** Who else has picked what, once that is known. */
  others: readonly (Picker & { answer: readonly number[] })[];
  /** Somebody may take over a wrong answer. */
  intercept?: "mine" | "theirs";
  onOptionTap: (index: number) => void;
}

/** From so many on, their tiles are lower. */
const manyOptions = 5;

/** Nobody has read a question so soon: the finger was on its way to what stood there before. */
const unreadMs = 300;

/** Whether all down to this one is seen without scrolling, with the margin that it keeps. */
function isSeenWhole(scroller: HTMLElement, last: HTMLElement): boolean {
  const margin = Number.parseFloat(getComputedStyle(last).scrollMarginBottom);
  const end = last.offsetTop + last.offsetHeight + margin - scroller.offsetTop;
  return Math.min(end, scroller.scrollHeight) <= scroller.clientHeight;
}

/** A gap stays one at the end of a line. */
function WithWholeGaps({ children }: { children: string }) {
  return children.split(/([_＿]{2,})/).map((part, index) =>
    index % 2 === 0 ? (
      part
    ) : (
      <span key={index} className="whitespace-nowrap">
        {part}
      </span>
    ),
  );
}

/** The question of a round with its options; afterwards it shows what was right, and who has picked what. */
export function GameRoundQuestionCard({
  question,
  ring,
  selected,
  isLocked,
  turn,
  isJudging,
  isOver,
  hasMissed,
  verdict,
  others,
  intercept,
  onOptionTap,
}: GameRoundQuestionCardProps) {
  const say = useText();
  const { correctIndexes } = question;
  const isMultiple = isMultipleChoice(question);
  const [shownAt] = useState(() => performance.now());
  const room = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => fadeCutEnd(room.current), []);

  // The answer should not push the question out of sight. One after the other, these make room: the height of the tiles,
  // options that say nothing any more, and the wrong ones.
  const tiles = useRef<HTMLDivElement>(null);
  const lastRight = isOver ? Math.max(...correctIndexes) : -1;
  const [squeeze, setSqueeze] = useState(0);
  useLayoutEffect(() => {
    const answer = tiles.current!.children[lastRight] as HTMLElement | undefined;
    if (!answer) setSqueeze(0);
    else if (squeeze < 3 && !isSeenWhole(room.current!, answer)) setSqueeze(squeeze + 1);
  }, [lastRight, squeeze]);
  const isLeast = squeeze > 1;

  function lookOf(index: number): OptionLook {
    const isSelected = selected.includes(index);
    if (isOver && correctIndexes.includes(index)) return "right";
    if (isSelected && (isOver || hasMissed)) return "wrong";
    if (!isSelected) return "neutral";
    return intercept === "mine" ? "counter" : "selected";
  }

  function status() {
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

  const said = status();
  const isLow = question.options.length >= manyOptions || squeeze > 0;
  return (
    <article
      className={classes(
        "flex min-h-0 flex-1 animate-[question-in_320ms_var(--ease-out-back)] flex-col rounded-3xl border-[1.5px] bg-surface p-4 shadow-card",
        intercept === "mine" ? "border-amber" : intercept ? "border-danger" : "border-line/60",
      )}
    >
      <header className={classes("flex shrink-0 items-center gap-2", !isLeast && "min-h-11")}>
        {/* What is said of the moment comes first. The kind of the question wraps out of sight where there is no room for both. */}
        <span className="flex h-6 min-w-0 flex-1 flex-row-reverse flex-wrap justify-end gap-x-2 overflow-hidden *:h-6 *:items-center">
          <span role="status" className="flex max-w-full">
            {said}
          </span>
          <span className="flex max-w-full">
            <Chip
              tone="brand"
              icon={
                isMultiple ? <MultipleIcon /> : <span className="size-2 shrink-0 rounded-full bg-brand" />
              }
            >
              {say(isMultiple ? texts.multipleChoice : texts.singleChoice)}
            </Chip>
          </span>
        </span>
        {!isLeast && ring}
      </header>
      <div
        ref={room}
        className={classes(
          "-mx-1 flex min-h-0 flex-1 flex-col overflow-y-auto overscroll-y-contain px-1",
          !isLeast && "pt-2",
        )}
      >
        <div className={classes("flex flex-1 flex-col justify-center", !isLeast && "py-2")}>
          <h2
            ref={takeLostFocus}
            className={classes(
              "text-balance whitespace-pre-line font-extrabold leading-snug",
              isLeast
                ? "text-sm"
                : isLow
                  ? "text-[clamp(1rem,2.4dvh,1.25rem)]"
                  : question.stem.length < 60
                    ? "text-[clamp(1.125rem,3.1dvh,1.5rem)]"
                    : "text-lg",
            )}
          >
            <WithWholeGaps>{question.stem}</WithWholeGaps>
          </h2>
          {isMultiple && !isLocked && <p className="mt-1.5 text-muted text-xs">{say(texts.multipleHint)}</p>}
        </div>
        <div ref={tiles} className={classes("flex flex-col pt-2 pb-0.5", isLow ? "gap-1.5" : "gap-2")}>
          {question.options.map((option, index) => {
            const look = lookOf(index);
            if ((isLeast && look === "neutral") || (squeeze > 2 && look !== "right"))
              return <span key={index} hidden />;
            return (
              <GameOptionTile
                key={index}
                letter={optionLetter(index)}
                text={option}
                look={look}
                pickers={isLeast ? [] : others.filter(({ answer }) => answer.includes(index))}
                isLow={isLow}
                isLocked={isLocked}
                onTap={() => performance.now() - shownAt > unreadMs && onOptionTap(index)}
              />
            );
          })}
        </div>
      </div>
    </article>
  );
}
