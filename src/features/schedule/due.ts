import { type AnkiCard, CardQueue } from "../../core/db/AnkiCard";
import { daysBetween, studyDayOf } from "../../core/text/days";

/** Defines when a card is due, for sessions, home, deck lists and statistics. Their numbers have to agree. */

/** The reason why a card is studied now. Suspended and buried cards are in no pile. */
export type StudyPile = "learning" | "review" | "new";

/**
 * SQL conditions on rows of `cards`, where `?1` is the `endOfStudyDay` of today. Cards in learning steps are
 * always due. A review is due from the start of its study day. Otherwise, learners who study a few minutes
 * earlier than the day before would get it a day late. A small `due` is a day number from an older
 * collection, and long past.
 */
export const pileConditions: Readonly<Record<StudyPile, string>> = {
  learning: "queue IN (1, 3)",
  review: "queue = 2 AND due < ?1",
  new: "queue = 0",
};

/** 0 for cards that are due, new or in learning steps. `undefined` for suspended and buried ones. */
export function daysUntilDue(
  { queue, due }: Pick<AnkiCard, "queue" | "due">,
  now: number,
): number | undefined {
  if (queue < 0) return undefined;
  if (queue !== CardQueue.review) return 0;
  return Math.max(daysBetween(studyDayOf(now), studyDayOf(due * 1000)), 0);
}
