import { beforeEach, expect, it } from "vitest";
import type { AppDatabase } from "../../core/db/AppDatabase";
import { openTestCollection } from "../../core/db/openTestCollection";
import { addDays, type Day, dayOf } from "../../core/text/days";
import { addTestCards } from "./addTestCards";
import { countReviewsPerDay, loadCurrentStreak, loadWeeklyReviewCounts } from "./reviewDays";
import { loadTodayFigures } from "./todayFigures";

// Its clocks change in the nights of 29 March and 25 October 2026.
process.env.TZ = "Europe/Berlin";

const now = new Date("2026-10-28T12:00:00").getTime();
const today = dayOf(now);
let database: AppDatabase;

const reviewOn = (days: readonly Day[], time = "T23:30:00") =>
  addTestCards(
    database,
    days.map((day) => ({ reviews: [day + time] })),
  );
const daysAgo = (...counts: number[]) => counts.map((count) => addDays(today, -count));

beforeEach(async () => {
  database = await openTestCollection();
});

it.each([
  [[0, 1, 3], 2],
  [[1, 2], 2],
  [[2], 0],
  [[], 0],
])("counts days in a row, and today only once it has a review: %s days ago", async (days, streak) => {
  await reviewOn(daysAgo(...days));
  expect(await loadCurrentStreak(database, now)).toBe(streak);
});

it("has no end to a streak, and neither skips nor repeats a day when the clocks change", async () => {
  await reviewOn(daysAgo(...Array.from({ length: 300 }, (_, index) => index + 1)));
  expect(await loadCurrentStreak(database, now)).toBe(300);
  expect(await countReviewsPerDay(database, { endDay: "2026-10-27" as Day, count: 250 })).toEqual(
    Array(250).fill(1),
  );
  expect(await loadWeeklyReviewCounts(database, now)).toEqual([1, 1, 1, 1, 1, 1, 0]);
});

it("adds up the day: begun minutes, cards once, and every answer", async () => {
  await reviewOn(daysAgo(1));
  const [first, second] = await reviewOn(daysAgo(0, 0), "T08:00:00");
  await database.runInDatabaseTransaction(async (transaction) => {
    await transaction.runStatement("UPDATE revlog SET time = 35000");
    await transaction.runStatement(
      "INSERT INTO revlog (id, cid, ease, ivl, last_ivl, time) VALUES (?, ?, 1, 0, 0, 1000)",
      [now - 1000, first!],
    );
  });
  expect(second).toBe(3);
  expect(await loadTodayFigures(database, now)).toEqual({
    studyMinutes: 2,
    completedCards: 2,
    streakDays: 2,
    answers: { 1: 1, 2: 0, 3: 2, 4: 0 },
  });
});
