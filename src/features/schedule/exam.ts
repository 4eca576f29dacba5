import { type DeckConfig, defaultRevConfig } from "../../core/db/DeckConfig";
import { addDays, type Day, dayOf, daysBetween, studyDayOf } from "../../core/text/days";

/** When the exam is for which a deck is studied. Older options tell only how far off it was when they were saved. */
export function examDayOf({ scenario, examDay, mod, revConfig }: DeckConfig): Day | undefined {
  if (scenario !== "shortTermExam") return undefined;
  return examDay ?? addDays(dayOf(mod * 1000), revConfig.maxIvl);
}

/** None without an exam, and once its day has come. */
export function daysUntilExam(options: DeckConfig, now: number): number | undefined {
  const day = examDayOf(options);
  const days = day === undefined ? 0 : daysBetween(studyDayOf(now), day);
  return days > 0 ? days : undefined;
}

/**
 * The most days that a card may wait: no longer than to the day before the exam. What is answered on that day was seen in
 * time, so from then on the limit that was set for the exam holds no more.
 */
export function longestInterval(options: DeckConfig, now: number): number {
  const { scenario, revConfig } = options;
  if (scenario !== "shortTermExam") return Math.max(1, revConfig.maxIvl);
  const days = (daysUntilExam(options, now) ?? 0) - 1;
  return days > 0 ? Math.max(1, Math.min(days, revConfig.maxIvl)) : defaultRevConfig.maxIvl;
}
