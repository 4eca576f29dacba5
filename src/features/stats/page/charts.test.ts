import { expect, it } from "vitest";
import type { Day } from "../../../core/text/days";
import { averageReactionSeconds, hourSpan, peakHour } from "../figures";
import type { StatsRange } from "../StatsRangeNotifier";
import type { StudyOverview } from "../studyOverviewProvider";
import { dailyReviewAxisMax } from "./dailyReviewAxisMax";
import { heatLevelColor, heatmapCells, monthLabels } from "./heatmap";

const overview = (months: StatsRange, today: string, dailyReviewCounts: number[]) =>
  ({ months, today: today as Day, dailyReviewCounts }) as unknown as StudyOverview;

it("starts the heatmap on the Monday of its first month's first week, and ends it today", () => {
  const counts = [...Array(400).fill(0), 5, 0, 7, 0];
  const cells = heatmapCells(overview(6, "2025-12-10", counts));
  expect(cells[0]).toMatchObject({ day: "2025-06-30", weekday: 0, week: 0, emptiness: "noReviews" });
  expect(cells.slice(-4)).toMatchObject([
    { day: "2025-12-07", weekday: 6, count: 5 },
    { day: "2025-12-08", weekday: 0, count: 0, emptiness: "missed" },
    { day: "2025-12-09", weekday: 1, count: 7 },
    { day: "2025-12-10", weekday: 2, count: 0, emptiness: "notYet" },
  ]);
  // 1 July is a Tuesday, 1 September a Monday.
  expect(monthLabels(cells).slice(0, 3)).toEqual([
    { week: 0, month: 7 },
    { week: 4, month: 8 },
    { week: 9, month: 9 },
  ]);
});

it("deepens a day's colour after 10, 30 and 50 reviews", () => {
  const levels = [0, 1, 10, 11, 30, 31, 50, 51].map((count) => heatLevelColor(count).fillOpacity);
  expect(levels).toEqual([0.5, 0.3, 0.3, 0.5, 0.5, 0.75, 0.75, 1]);
});

it.each([
  [0, 40],
  [1, 2],
  [8, 8],
  [37, 40],
  [120, 200],
])("scales the axis for a maximum of %i reviews up to %i", (most, top) => {
  expect(dailyReviewAxisMax(most)).toBe(top);
});

it("finds the best hour, the earlier one of two, and none without reviews", () => {
  const hours = Array(24).fill(0);
  expect(peakHour(hours)).toBeUndefined();
  expect(hourSpan(peakHour(hours.with(8, 0.9).with(20, 0.9))!)).toBe("08:00-09:00");
  expect(hourSpan(23)).toBe("23:00-24:00");
});

it("ignores ratings without answers in the average time", () => {
  expect(averageReactionSeconds([0, 2000, 4000, 0])).toBe(3);
  expect(averageReactionSeconds([0, 0, 0, 0])).toBeUndefined();
});
