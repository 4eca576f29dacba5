import { afterAll, expect, it, vi } from "vitest";
import { daysUntilDue } from "./due";

// The clocks change there in the night of 29 March 2026.
vi.stubEnv("TZ", "Europe/Berlin");
afterAll(() => {
  vi.unstubAllEnvs();
});

const now = new Date("2026-03-28T23:30:00").getTime();
const at = (moment: string) => new Date(moment).getTime() / 1000;

it.each([
  ["a new card", { queue: 0, due: 12 }, 0],
  ["a card in its learning steps", { queue: 1, due: at("2026-03-29T09:00:00") }, 0],
  ["an overdue card", { queue: 2, due: at("2026-03-01T09:00:00") }, 0],
  ["a day number from an older collection", { queue: 2, due: 20_000 }, 0],
  ["a review a few minutes away, after midnight", { queue: 2, due: at("2026-03-29T00:05:00") }, 0],
  ["a review the next morning, after the clocks changed", { queue: 2, due: at("2026-03-29T05:05:00") }, 1],
  ["a review in the night after that", { queue: 2, due: at("2026-03-30T00:05:00") }, 1],
  ["a suspended card", { queue: -1, due: at("2026-03-29T09:00:00") }, undefined],
])("counts the days until %s", (_, card, days) => {
  expect(daysUntilDue(card, now)).toBe(days);
});
