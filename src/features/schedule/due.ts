import { type AnkiCard, CardQueue } from "../../core/db/AnkiCard";
import { inSeconds } from "../../core/db/engine/inSeconds";
import { addDays, type Day, dayOf, daysBetween, startOfDay } from "../../core/text/days";

/**
 * When a card is due. The session, the home tab, the deck lists and the statistics all ask here, so that they never
 * disagree.
 */

/** Why a card is studied now. Suspended and buried cards belong to no pile. */
export type StudyPile = "learning" | "review" | "new";

/**
 * Each pile as a condition on rows of `cards`, where `?1` is the `endOfDay` of today. Cards in their learning steps are
 * always due. A review card is due on its study day, from the beginning: whoever studies a few minutes earlier than
 * yesterday would otherwise get it a day late. A small number is a day number out of an older collection and long past.
 */
export const pileConditions: Readonly<Record<StudyPile, string>> = {
  learning: "queue IN (1, 3)",
  review: "queue = 2 AND due < ?1",
  new: "queue = 0",
};

/**
 * Whoever studies around midnight means one evening, and remembers the less of it the sooner it comes back. So a study
 * day ends when nobody is awake. Limits, streak and statistics keep to the calendar.
 */
const nightMs = 4 * 3_600_000;

export const studyDayOf = (epochMs: number): Day => dayOf(epochMs - nightMs);

/** The first moment after the study day of `now`, or after one that is some days later; in epoch seconds, as `due` is. */
export function endOfDay(now: number, daysLater = 0): number {
  return inSeconds(startOfDay(addDays(studyDayOf(now), daysLater + 1)) + nightMs);
}

/** 0 for a card that is due, new or in its learning steps; nothing for one that is suspended or buried. */
export function daysUntilDue(
  { queue, due }: Pick<AnkiCard, "queue" | "due">,
  now: number,
): number | undefined {
  if (queue < 0) return undefined;
  if (queue !== CardQueue.review) return 0;
  return Math.max(daysBetween(studyDayOf(now), studyDayOf(due * 1000)), 0);
}
