import ArrowIcon from "~icons/material-symbols/arrow-forward-rounded";
import ErrorIcon from "~icons/material-symbols/error-outline-rounded";
import { commonTexts } from "../../core/ui/commonTexts";
import { ProgressRingPainter } from "../../core/ui/painters/ProgressRingPainter";
import { useText } from "../../core/ui/useText";
import { texts } from "./texts";

interface TodayGoalCardProps {
  doneCount: number;
  goalCount: number;
  dueCount: number;
  learningCount: number;
  newCount: number;
  /** Whether nothing is left to study today. */
  isDone: boolean;
  /** Whether the counts have been loaded. If not, the card shows no percentage. */
  isKnown: boolean;
  /** Whether loading the counts has failed. */
  hasFailed?: boolean;
  onTap: () => void;
  onRetry?: () => void;
}

/** Today's progress, and how many cards are left. A tap starts studying. */
export function TodayGoalCard({ isKnown, hasFailed, onTap, onRetry, ...counts }: TodayGoalCardProps) {
  const say = useText();
  const { doneCount, goalCount, isDone } = counts;
  const percent = goalCount === 0 ? 100 : Math.floor((doneCount * 100) / goalCount);
  return (
    <section className="@container relative overflow-hidden rounded-3xl text-white shadow-lg">
      <span aria-hidden className="absolute inset-0 bg-brand-gradient" />
      <span aria-hidden className="absolute -top-16 -right-10 size-48 rounded-full bg-white/7" />
      <span aria-hidden className="absolute -bottom-24 left-6 size-44 rounded-full bg-white/5" />
      <button
        type="button"
        onClick={onTap}
        className="relative block w-full px-4.5 pt-4 pb-3.5 text-left transition duration-150 focus-visible:rounded-3xl focus-visible:outline-white focus-visible:-outline-offset-4 active:scale-99"
      >
        <span className="flex items-center gap-3">
          <span className="min-w-0 flex-1">
            <span className="flex items-center gap-1.5 font-semibold text-sm">
              <span
                aria-hidden
                className="size-1.5 shrink-0 animate-pulse rounded-full bg-white [animation-iteration-count:4]"
              />
              {say(texts.todaysGoal)}
            </span>
            <span className="mt-1 flex flex-wrap items-baseline gap-x-1.5 font-bold tabular-nums">
              <span className="font-black text-4xl">{doneCount}</span>
              <span className="text-white/85 text-xl">/ {goalCount}</span>
              <span className="text-sm">{say(texts.cardUnit)}</span>
            </span>
          </span>
          <GoalRing percent={isKnown ? percent : undefined} />
        </span>
        {!hasFailed && (
          <span className="mt-3.5 flex @max-[11rem]:flex-col divide-x divide-white/20 border-white/20 border-t pt-3">
            <GoalCount label={say(texts.goalDue)} count={counts.dueCount} dot="#fbbf24" />
            <GoalCount label={say(texts.goalLearning)} count={counts.learningCount} dot="#67e8f9" />
            <GoalCount label={say(texts.goalNew)} count={counts.newCount} dot="#86efac" />
          </span>
        )}
        {!hasFailed && (
          <span className="mt-3.5 flex min-h-11 items-center justify-center gap-1.5 rounded-2xl bg-white font-bold text-[var(--brand-fill)] text-sm">
            {say(isKnown && isDone ? commonTexts.studyMore : texts.startStudy)}{" "}
            <ArrowIcon className="text-lg" />
          </span>
        )}
      </button>
      {hasFailed && (
        <button
          type="button"
          onClick={onRetry}
          className="relative flex min-h-12 w-full items-center gap-2 border-white/20 border-t px-5 py-2 text-left text-sm"
        >
          <ErrorIcon className="shrink-0 text-base" />
          {say(texts.loadFailed)}
          <span className="font-bold underline underline-offset-4">{say(texts.tapToRetry)}</span>
        </button>
      )}
    </section>
  );
}

function GoalCount({ label, count, dot }: { label: string; count: number; dot: string }) {
  return (
    <span className="flex min-w-0 flex-auto basis-1/4 flex-col items-center px-1 text-center">
      <span className="flex max-w-full items-center gap-1 text-xs">
        <span
          aria-hidden
          className="@max-[17rem]:hidden size-1.5 shrink-0 rounded-full"
          style={{ backgroundColor: dot }}
        />
        <span className="truncate">{label}</span>
      </span>
      <span className="font-bold text-lg tabular-nums">{count}</span>
    </span>
  );
}

function GoalRing({ percent }: { percent?: number }) {
  return (
    <span className="relative flex @max-[15rem]:size-14 size-17 shrink-0 items-center justify-center">
      <svg viewBox="0 0 56 56" aria-hidden className="absolute inset-0">
        <ProgressRingPainter
          size={56}
          width={4.5}
          progress={(percent ?? 0) / 100}
          track="rgb(255 255 255 / 0.22)"
          colours={["#fff"]}
        />
      </svg>
      <span className="flex flex-col items-center gap-0.5">
        {percent !== undefined && <span className="font-black text-sm tabular-nums">{percent}%</span>}
      </span>
    </span>
  );
}
