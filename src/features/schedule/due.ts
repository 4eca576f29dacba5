import { type AnkiCard, CardQueue } from "../../core/db/AnkiCard";
import { daysBetween, studyDayOf } from "../../core/text/days";

/**
 * When a card is due. The session, the home tab, the deck lists and the statistics all ask here, so that they never
 * disagree.
 */

/** Why a card is studied now. Suspended and buried cards belong to no pile. */
export type StudyPile = "learning" | "review" | "new";

/**
 * Each pile as a condition on rows of `cards`, where `?1` is the `endOfStudyDay` of today. Cards in their learning steps
 * are always due. A review card is due on its study day, from the beginning: whoever studies a few minutes earlier than
 * yesterday would otherwise get it a day late. A small number is a day number out of an older collection and long past.
 */
export const pileConditions: Readonly<Record<StudyPile, string>> = {
  learning: "queue IN (1, 3)",
  review: "queue = 2 AND due < ?1",
  new: "queue = 0",
};

/** 0 for a card that is due, new or in its learning steps; nothing for one that is suspended or buried. */
export function daysUntilDue(
  { queue, due }: Pick<AnkiCard, "queue" | "due">,
  now: number,
): number | undefined {
  if (queue < 0) return undefined;
  if (queue !== CardQueue.review) return 0;
  return Math.max(daysBetween(studyDayOf(now), studyDayOf(due * 1000)), 0);
}
