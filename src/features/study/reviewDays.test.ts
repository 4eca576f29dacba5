import { afterAll, expect, it, vi } from "vitest";
import { openTestCollection } from "../../core/db/openTestCollection";
import { addDays, type Day } from "../../core/text/days";
import { addTestCards } from "./addTestCards";
import { computeStudyStreak, countReviewsPerDay, loadCurrentStreak } from "./reviewDays";

vi.stubEnv("TZ", "Europe/Berlin");
afterAll(() => {
  vi.unstubAllEnvs();
});

const today = "2026-04-09" as Day;

it.each([
  ["today and yesterday, not the day before", [0, 1, 3], 2],
  ["yesterday and the day before, not today yet", [1, 2], 2],
  ["two days ago only", [2], 0],
  ["never", [], 0],
])("counts a streak: %s", (_, daysAgo, expected) => {
  expect(
    computeStudyStreak(
      daysAgo.map((ago) => addDays(today, -ago)),
      today,
    ),
  ).toBe(expected);
});

it("counts a streak of months by local days, also over the change of the clocks", async () => {
  const database = await openTestCollection();
  const reviews = Array.from({ length: 100 }, (_, ago) => [
    `${addDays(today, -ago)}T00:00:00`,
    `${addDays(today, -ago)}T23:59:59`,
  ]).flat();
  await addTestCards(database, [{ reviews }]);
  expect(await loadCurrentStreak(database, today)).toBe(100);
  expect(await loadCurrentStreak(database, addDays(today, 1))).toBe(100);
  expect(await loadCurrentStreak(database, addDays(today, 2))).toBe(0);
});

it("counts the reviews of the last days, today's last", async () => {
  const database = await openTestCollection();
  const reviews = [
    "2026-04-02T23:59:59",
    "2026-04-03T00:00:00",
    "2026-04-09T00:00:00",
    "2026-04-09T12:00:00",
  ];
  await addTestCards(database, [{ reviews }]);
  expect(await countReviewsPerDay(database, { today, count: 7 })).toEqual([1, 0, 0, 0, 0, 0, 2]);
});
