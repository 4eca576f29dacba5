import type { AppDatabase } from "../../core/db/engine/AppDatabase";
import { maxFreeDays } from "../../core/net/contract/reminders";
import { daysBetween, endOfStudyDay, studyDayOf } from "../../core/text/days";
import { type DueToday, hasCardsLeft, readDeckDue } from "../schedule/deckDue";
import { allDecks } from "../schedule/decksToday";
import { hasBuriedCards } from "../schedule/siblings";

/** Counts the study days without cards, from today until the next one with cards. */
export async function countFreeDays(database: AppDatabase, { limits, now }: DueToday): Promise<number> {
  const hasCards = async (time: number) =>
    hasCardsLeft((await readDeckDue(database, { limits, now: time })).get(allDecks)!);
  if (await hasCards(now)) return 0;
  if ((await hasBuriedCards(database, now)) || (await hasCards(endOfStudyDay(now) * 1000))) return 1;
  const [next] = await database.runSelect<{ due: number | null }>(
    `SELECT min((SELECT min(due) FROM cards WHERE did = decks.id AND queue = 2 AND due >= ?)) AS due FROM decks`,
    [endOfStudyDay(now, 1)],
  );
  return next?.due ? daysBetween(studyDayOf(now), studyDayOf(next.due * 1000)) : maxFreeDays;
}
