import { expect, it } from "vitest";
import type { Day } from "../../core/text/days";
import { buildWeekStrip } from "./buildWeekStrip";

const strip = (reviews: number[], today: string) =>
  buildWeekStrip(reviews, today as Day).map(({ status }) => status);

it.each([
  // 2026-03-09 is a Monday.
  ["2026-03-09", [9, 9, 9, 9, 9, 9, 0], "inProgress upcoming upcoming upcoming upcoming upcoming reward"],
  ["2026-03-11", [0, 0, 0, 0, 5, 0, 3], "completed missed completed upcoming upcoming upcoming reward"],
  [
    "2026-03-15",
    [1, 0, 1, 1, 1, 1, 0],
    "completed missed completed completed completed completed inProgress",
  ],
  ["2026-03-11", [], "missed missed inProgress upcoming upcoming upcoming reward"],
])("on %s, after reviews of %j, the week is %s", (today, reviews, expected) => {
  expect(strip(reviews, today)).toEqual(expected.split(" "));
});
