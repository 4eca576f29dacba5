import type { AnkiCard } from "../../../core/db/AnkiCard";
import { texts } from "./texts";

/** Scores how well a card is remembered, from 30 to 99. Lapses and a low ease factor reduce the score. */
export function memoryHealthScore({ lapses, factor }: Pick<AnkiCard, "lapses" | "factor">): number {
  const ease = factor < 1 ? 0 : Math.min(factor - 2000, 0) / 50 + Math.max(factor - 2500, 0) / 100;
  return Math.min(Math.max(85 - 8 * lapses + ease, 30), 99);
}

export function memoryHealthBand(score: number) {
  const rounded = Math.round(score);
  return rounded >= 85 ? texts.excellent : rounded >= 70 ? texts.good : texts.needsAttention;
}

export function memoryHealthAdvice(score: number) {
  return score >= 85 ? texts.adviceExcellent : score >= 70 ? texts.adviceGood : texts.adviceDifficult;
}
