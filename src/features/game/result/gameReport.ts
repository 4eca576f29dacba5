import type { GameAnalysisReport, GameWeakPoint } from "../../../core/net/contract/game";
import { clamp } from "../../../core/text/clamp";
import { sameInBoth, type Text } from "../../../core/text/Text";
import { texts } from "../texts";

/** How well the learner knows a point. */
export function masteryOf(accuracy: number) {
  if (accuracy >= 0.65) return { title: texts.excellent, tone: "success" } as const;
  if (accuracy >= 0.45) return { title: texts.solid, tone: "warning" } as const;
  return { title: texts.toReview, tone: "danger" } as const;
}

/** Rates the average time per answer. */
export function speedVerdict(seconds: number): Text {
  if (seconds <= 0) return texts.noData;
  if (seconds <= 3) return texts.lightning;
  return seconds <= 5 ? texts.steady : texts.careful;
}

export function accuracyVerdict(accuracy: number): Text {
  const percent = percentOf(accuracy);
  if (percent >= 80) return texts.excellent;
  return percent >= 60 ? texts.solid : texts.toReview;
}

/** Rounds down: only a perfect score is 100%. */
export const percentOf = (share: number) => clamp(Math.floor(share * 100), 0, 100);

/** `asked` counts the questions that the learner had to answer. */
export const accuracyOf = (correct: number, asked: number) => (asked < 1 ? 0 : clamp(correct / asked, 0, 1));

function commentOf(accuracy: number): Text {
  const percent = percentOf(accuracy);
  if (percent > 79) return texts.commentHigh;
  return percent < 60 ? texts.commentLow : texts.commentMiddle;
}

export interface GameReport {
  readonly comments: readonly Text[];
  readonly weakPoints: readonly GameWeakPoint[];
}

/** The server's analysis, or else a comment on the accuracy. `undefined` while the analysis may arrive. */
export function reportOf(
  analysis: GameAnalysisReport | undefined,
  { accuracy, isWaitOver, overall }: { accuracy: number; isWaitOver: boolean; overall: string },
): GameReport | undefined {
  const { weakPoints = [], overallComment = [] } = analysis ?? {};
  if (weakPoints.length + overallComment.length > 0)
    return { comments: overallComment.map(sameInBoth), weakPoints };
  if (!analysis && !isWaitOver) return undefined;
  return { comments: [commentOf(accuracy)], weakPoints: [{ title: overall, accuracy, comment: "" }] };
}

/** The rewards that the server has granted for a match. */
export interface GameReward {
  readonly gainedXp: number;
  readonly rewardEnergy: number;
  readonly lotteryHit: boolean;
  readonly isLevelUp: boolean;
}
