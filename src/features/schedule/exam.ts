import { type DeckConfig, defaultRevConfig } from "../../core/db/DeckConfig";
import { addDays, type Day, dayOf, daysBetween, studyDayOf } from "../../core/text/days";

/** The day of the exam for which a deck is studied. Older options have the days that were left when saved. */
export function examDayOf({ scenario, examDay, mod, revConfig }: DeckConfig): Day | undefined {
  if (scenario !== "shortTermExam") return undefined;
  return examDay ?? addDays(dayOf(mod * 1000), revConfig.maxIvl);
}

/** `undefined` without an exam, and from its day on. */
export function daysUntilExam(options: DeckConfig, now: number): number | undefined {
  const day = examDayOf(options);
  const days = day === undefined ? 0 : daysBetween(studyDayOf(now), day);
  return days > 0 ? days : undefined;
}

/**
 * The maximum interval in days. It brings every card once more before the day of an exam. Cards that are
 * answered on the last day before it were seen in time, so from then on the exam's limit no longer applies.
 */
export function longestInterval(options: DeckConfig, now: number): number {
  const { scenario, revConfig } = options;
  if (scenario !== "shortTermExam") return Math.max(1, revConfig.maxIvl);
  const days = (daysUntilExam(options, now) ?? 0) - 1;
  return days > 0 ? Math.max(1, Math.min(days, revConfig.maxIvl)) : defaultRevConfig.maxIvl;
}
