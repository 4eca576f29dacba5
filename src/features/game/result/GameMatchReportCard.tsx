import { type ReactNode, useState } from "react";
import PointsIcon from "~icons/material-symbols/bar-chart-rounded";
import MoreIcon from "~icons/material-symbols/keyboard-arrow-down-rounded";
import LessIcon from "~icons/material-symbols/keyboard-arrow-up-rounded";
import type { GameWeakPoint } from "../../../core/net/contract/game";
import type { Text } from "../../../core/text/Text";
import { classes } from "../../../core/ui/classes";
import { useText } from "../../../core/ui/useText";
import { Chip, type ChipTone } from "../../../core/ui/widgets/Chip";
import { Skeleton } from "../../../core/ui/widgets/Skeleton";
import { texts } from "../texts";
import type { GameMatchOutcome } from "./gameOutcome";
import { accuracyVerdict, type GameReport, masteryOf, percentOf, speedVerdict } from "./gameReport";
import { TypewriterText } from "./TypewriterText";

interface GameMatchReportCardProps {
  outcome: GameMatchOutcome;
  /** From 0 to 1. `undefined` if the learner had no question to answer. */
  accuracy: number | undefined;
  /** The average time per answer. 0 if there was none. */
  averageSeconds: number;
  seconds: number;
  bestCombo: number;
  /** `undefined` while it is loading. */
  report: GameReport | undefined;
  /** Renders the sound of a weak point, if it has one. */
  soundOf: (point: GameWeakPoint) => ReactNode;
}

const speedTones = { victory: "success", left: "brand", draw: "warning", defeat: "danger" } as const;
const shownAtFirst = 2;

/** Shows how well the learner has played, and what to review. */
export function GameMatchReportCard({
  outcome,
  accuracy,
  averageSeconds,
  seconds,
  bestCombo,
  report,
  soundOf,
}: GameMatchReportCardProps) {
  const say = useText();
  return (
    <section className="rounded-3xl border border-line/60 bg-surface p-4 shadow-card">
      <h2 className="flex items-center gap-2 font-bold text-base">
        <span
          aria-hidden
          className="flex size-6 items-center justify-center rounded-lg bg-linear-135 from-[#0369a1] to-[#4f46e5] font-extrabold text-[0.6875rem] text-white"
        >
          AI
        </span>
        <span className="min-w-0 flex-1">{say(texts.report)}</span>
        <Chip>{say(report ? texts.timeUsed(seconds) : texts.analysing)}</Chip>
      </h2>
      <dl className="mt-3 grid grid-cols-2 gap-2">
        <GameStatTile
          label={texts.averageTime}
          verdict={speedVerdict(averageSeconds)}
          tone={averageSeconds > 0 ? speedTones[outcome] : "neutral"}
        >
          {averageSeconds > 0 ? say(texts.seconds(averageSeconds.toFixed(1))) : "—"}
        </GameStatTile>
        <GameStatTile
          label={texts.accuracy}
          verdict={accuracy === undefined ? texts.noData : accuracyVerdict(accuracy)}
          tone={accuracy === undefined ? "neutral" : "brand"}
        >
          {accuracy === undefined ? "—" : `${percentOf(accuracy)}%`}
        </GameStatTile>
      </dl>
      <p
        role={report ? undefined : "status"}
        className="mt-2 flex min-h-12 items-center gap-2 rounded-2xl bg-raised px-3 py-2.5 text-sm"
      >
        <span aria-hidden className="self-start">
          💡
        </span>
        {report ? (
          <TypewriterText
            text={[...report.comments, ...(bestCombo > 2 ? [texts.streakOfRight(bestCombo)] : [])]
              .map(say)
              .join("\n")}
          />
        ) : (
          say(texts.analysisComing)
        )}
      </p>
      {report ? <WeakPoints points={report.weakPoints} soundOf={soundOf} /> : <PointSkeletons />}
    </section>
  );
}

interface GameStatTileProps {
  label: Text;
  verdict: Text;
  tone: ChipTone;
  children: ReactNode;
}

function GameStatTile({ label, verdict, tone, children }: GameStatTileProps) {
  const say = useText();
  return (
    <div className="flex flex-col-reverse justify-end rounded-2xl bg-raised px-3 py-2.5">
      <dd className="flex flex-wrap items-center gap-x-2 gap-y-1 font-black text-xl tabular-nums">
        {children}
        <Chip tone={tone}>{say(verdict)}</Chip>
      </dd>
      <dt className="text-muted text-xs">{say(label)}</dt>
    </div>
  );
}

function PointSkeletons() {
  return (
    <div className="mt-4 flex flex-col gap-2">
      <Skeleton className="h-14" />
      <Skeleton className="h-14" />
    </div>
  );
}

interface WeakPointsProps {
  points: readonly GameWeakPoint[];
  soundOf: (point: GameWeakPoint) => ReactNode;
}

function WeakPoints({ points, soundOf }: WeakPointsProps) {
  const say = useText();
  const [isExpanded, setExpanded] = useState(false);
  if (points.length === 0) return null;
  return (
    <>
      <h3 className="mt-4 flex items-center gap-1.5 font-bold text-sm">
        <PointsIcon className="text-[#0284c7] text-lg" />
        {say(texts.weakPoints)}
      </h3>
      {points.slice(0, isExpanded ? undefined : shownAtFirst).map((point, index) => (
        <WeakPointMasteryRow key={index} {...point}>
          {soundOf(point)}
        </WeakPointMasteryRow>
      ))}
      {points.length > shownAtFirst && (
        <button
          type="button"
          aria-expanded={isExpanded}
          onClick={() => setExpanded(!isExpanded)}
          className="mx-auto mt-1 -mb-2 flex min-h-11 items-center gap-1 px-3 font-bold text-brand text-sm"
        >
          {say(isExpanded ? texts.fewerPoints : texts.allPoints(points.length))}
          {isExpanded ? <LessIcon className="text-lg" /> : <MoreIcon className="text-lg" />}
        </button>
      )}
    </>
  );
}

const bars = { success: "bg-success", warning: "bg-amber", danger: "bg-danger" };

function WeakPointMasteryRow({
  title,
  accuracy,
  comment,
  children,
}: GameWeakPoint & { children: ReactNode }) {
  const say = useText();
  const mastery = masteryOf(accuracy);
  // A single missed question has no accuracy.
  const hasShare = accuracy > 0;
  return (
    <div className="mt-3">
      <p className="flex items-center gap-2 text-sm">
        <span className="line-clamp-4 min-w-0 flex-1 font-bold">{title}</span>
        <Chip tone={mastery.tone}>{say(mastery.title)}</Chip>
        {hasShare && <span className="font-extrabold tabular-nums">{percentOf(accuracy)}%</span>}
      </p>
      {hasShare && (
        <div aria-hidden className="mt-1.5 h-1.5 overflow-hidden rounded-full bg-raised">
          <div
            className={classes(
              "h-full animate-[fill-in_800ms_cubic-bezier(0.215,0.61,0.355,1)] rounded-full",
              bars[mastery.tone],
            )}
            style={{ width: `${Math.min(Math.max(accuracy, 0.04), 1) * 100}%` }}
          />
        </div>
      )}
      {comment && <p className="mt-1.5 line-clamp-4 text-muted text-sm">{comment}</p>}
      {children}
    </div>
  );
}
