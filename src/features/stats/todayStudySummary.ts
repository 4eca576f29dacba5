import type { CollectionReader } from "../../core/db/engine/AppDatabase";
import { addDays, dayOf, startOfDay } from "../../core/text/days";
import type { Rating } from "../schedule/Rating";
import { loadCurrentStreak } from "./reviewDays";

/** The summary of the day at the end of a session. */
export interface TodayStudySummary {
  /** Rounded up. */
  readonly studyMinutes: number;
  readonly cardCount: number;
  readonly streakDays: number;
  readonly answers: Readonly<Record<Rating, number>>;
}

export async function loadTodayStudySummary(
  reader: CollectionReader,
  now: number,
): Promise<TodayStudySummary> {
  const today = dayOf(now);
  const range = [startOfDay(today), startOfDay(addDays(today, 1))];
  const [[totals], rows, streakDays] = await Promise.all([
    reader.runSelect<{ cards: number; time: number }>(
      "SELECT count(DISTINCT cid) AS cards, total(time) AS time FROM revlog WHERE id >= ? AND id < ?",
      range,
    ),
    reader.runSelect<{ ease: Rating; count: number }>(
      "SELECT ease, count(*) AS count FROM revlog WHERE id >= ? AND id < ? GROUP BY ease",
      range,
    ),
    loadCurrentStreak(reader, today),
  ]);
  const answers = { 1: 0, 2: 0, 3: 0, 4: 0 };
  for (const { ease, count } of rows) answers[ease] = count;
  return {
    studyMinutes: Math.ceil(totals!.time / 60_000),
    cardCount: totals!.cards,
    streakDays,
    answers,
  };
}
