import { afterAll, beforeEach, expect, it, vi } from "vitest";
import type { AppDatabase } from "../../core/db/engine/AppDatabase";
import { openTestCollection } from "../../core/db/setup/openTestCollection";
import { addDays, type Day } from "../../core/text/days";
import { addTestCards } from "../schedule/addTestCards";
import { countReviewsPerDay, loadCurrentStreak } from "./reviewDays";
import { loadTodayStudySummary } from "./todayStudySummary";

// Daylight saving time starts there on 29 March 2026, and ends on 25 October.
vi.stubEnv("TZ", "Europe/Berlin");
afterAll(() => {
  vi.unstubAllEnvs();
});

const today = "2026-10-28" as Day;
let database: AppDatabase;

const reviewOn = (daysAgo: readonly number[], time: string) =>
  addTestCards(
    database,
    daysAgo.map((ago) => ({ reviews: [addDays(today, -ago) + time] })),
  );

beforeEach(async () => {
  database = await openTestCollection();
});

it.each([
  ["today and yesterday, not the day before", [0, 1, 3], 2],
  ["yesterday and the day before, not today yet", [1, 2], 2],
  ["two days ago only", [2], 0],
  ["never", [], 0],
])("counts a streak: %s", async (_, daysAgo, streak) => {
  await reviewOn(daysAgo, "T12:00:00");
  expect(await loadCurrentStreak(database, today)).toBe(streak);
});

it("counts long streaks, and neither skips nor repeats a day when the clocks change", async () => {
  const days = Array.from({ length: 300 }, (_, index) => index);
  await reviewOn(days, "T00:00:00");
  await reviewOn(days, "T23:59:59");
  expect(await loadCurrentStreak(database, today)).toBe(300);
  expect(await loadCurrentStreak(database, addDays(today, 1))).toBe(300);
  expect(await loadCurrentStreak(database, addDays(today, 2))).toBe(0);
  const counts = await countReviewsPerDay(database, { today: addDays(today, 1), count: 302 });
  expect(counts).toEqual([0, ...Array(300).fill(2), 0]);
});

it("sums up the day: started minutes, distinct cards, and all answers", async () => {
  await reviewOn([1], "T08:00:00");
  const [card] = await reviewOn([0, 0], "T08:00:00");
  const now = new Date(`${today}T12:00:00`).getTime();
  await database.runInDatabaseTransaction(async (transaction) => {
    await transaction.runStatement("UPDATE revlog SET time = 35000");
    await transaction.runStatement(
      "INSERT INTO revlog (id, cid, ease, ivl, last_ivl, time) VALUES (?, ?, 1, 0, 0, 1000)",
      [now, card!],
    );
  });
  expect(await loadTodayStudySummary(database, now)).toEqual({
    studyMinutes: 2,
    cardCount: 2,
    streakDays: 2,
    answers: { 1: 1, 2: 0, 3: 2, 4: 0 },
  });
});
