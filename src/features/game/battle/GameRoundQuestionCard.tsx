import { type ReactNode, useLayoutEffect, useRef } from "react";
import type { GameRoundQuestion } from "../../../core/net/contract/game";
import { optionLetter } from "../../../core/text/choice";
import { classes } from "../../../core/ui/classes";
import { fadeCutEnd } from "../../../core/ui/fadeCutEnd";
import { takeLostFocus } from "../../../core/ui/navigator/focusTitle";
import { useText } from "../../../core/ui/useText";
import { isMultipleChoice } from "../match/GameSessionState";
import { texts } from "../texts";
import { GameOptionTile, type OptionLook, type Picker } from "./GameOptionTile";
import { GameQuestionHeader, type QuestionMoment } from "./GameQuestionHeader";
import "./battle.css";

interface GameRoundQuestionCardProps extends QuestionMoment {
  question: GameRoundQuestion;
  /** The countdown, on the right of the header. */
  ring: ReactNode;
  /** The options that the learner has selected. */
  selected: readonly number[];
  /** The learner's answer was wrong, and others may still answer. */
  hasMissed: boolean;
  /** On small screens, the question is at the top then, where the buzzer does not cover it. */
  hasBuzzer?: boolean;
  /** The answers of the other players. Empty until the round is over. */
  others: readonly (Picker & { answer: readonly number[] })[];
  onOptionTap: (index: number) => void;
}

/** From this number of options on, their tiles are lower. */
const manyOptions = 5;

const scrolls = "overflow-y-auto overscroll-y-contain";

/**
 * Taps that begin this soon after the options could be tapped, or before, are ignored: they were meant for what
 * was there before. The buzzer opens the options when it is pressed, so the finger is lifted over an option.
 */
const unreadMs = 250;

/** Prevents line breaks inside gaps such as `____`. */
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

/** The question with its options. After the round, it shows the solution and the answers of all players. */
export function GameRoundQuestionCard({
  question,
  ring,
  selected,
  hasMissed,
  hasBuzzer,
  others,
  onOptionTap,
  ...moment
}: GameRoundQuestionCardProps) {
  const say = useText();
  const { correctIndexes } = question;
  const { isLocked, isOver, intercept } = moment;
  const isMultiple = isMultipleChoice(question);
  const unlockedAt = useRef(0);
  const pressedAt = useRef(0);
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs whenever the options are unlocked
  useLayoutEffect(() => {
    unlockedAt.current = performance.now();
  }, [isLocked]);
  const isLow = question.options.length >= manyOptions;

  function lookOf(index: number): OptionLook {
    const isSelected = selected.includes(index);
    if (isOver && correctIndexes.includes(index)) return "right";
    if (isSelected && (isOver || hasMissed)) return "wrong";
    if (!isSelected) return "neutral";
    return intercept === "mine" ? "counter" : "selected";
  }

  return (
    <article
      className={classes(
        "flex min-h-0 flex-1 animate-[question-in_320ms_var(--ease-out-back)] flex-col rounded-3xl border-[1.5px] bg-surface p-4 shadow-card",
        intercept === "mine" ? "border-amber" : intercept ? "border-danger" : "border-line/60",
      )}
    >
      <GameQuestionHeader moment={moment} isMultiple={isMultiple} ring={ring} />
      {/* Scrolls as a whole. After the round, only the options scroll, so that the question stays visible. */}
      <div
        ref={fadeCutEnd}
        className={classes("-mx-1 flex min-h-0 flex-1 flex-col px-1", !isOver && scrolls)}
      >
        <div
          ref={fadeCutEnd}
          className={classes(
            "-mx-1 my-auto shrink-0 px-1 pt-4 pb-2",
            hasBuzzer && "top-when-low",
            isOver && `low-when-low max-h-3/5 ${scrolls}`,
          )}
        >
          <h2
            ref={takeLostFocus}
            className={classes(
              "text-balance whitespace-pre-line font-extrabold leading-snug",
              isLow
                ? "text-[clamp(1rem,2.4dvh,1.25rem)]"
                : question.stem.length < 60
                  ? "text-[clamp(1.125rem,3.1dvh,1.5rem)]"
                  : "text-lg",
              isOver && "small-when-low",
            )}
          >
            <WithWholeGaps>{question.stem}</WithWholeGaps>
          </h2>
          {isMultiple && !isLocked && <p className="mt-1.5 text-muted text-xs">{say(texts.multipleHint)}</p>}
        </div>
        <div
          ref={fadeCutEnd}
          onPointerDown={() => {
            pressedAt.current = performance.now();
          }}
          onClickCapture={(event) => {
            // With `detail` 0, it comes from the keyboard.
            const beganAt = event.detail === 0 ? performance.now() : pressedAt.current;
            if (beganAt - unlockedAt.current < unreadMs) event.stopPropagation();
          }}
          className={classes(
            "-mx-1 flex flex-col px-1 pb-0.5 *:shrink-0",
            isLow ? "gap-1.5" : "gap-2",
            isOver ? `mt-1.5 pt-0.5 ${scrolls}` : "pt-2",
          )}
        >
          {question.options.map((option, index) => (
            <GameOptionTile
              key={index}
              letter={optionLetter(index)}
              text={option}
              look={lookOf(index)}
              pickers={others.filter(({ answer }) => answer.includes(index))}
              isLow={isLow}
              isLocked={isLocked}
              onTap={() => onOptionTap(index)}
            />
          ))}
        </div>
      </div>
    </article>
  );
}
