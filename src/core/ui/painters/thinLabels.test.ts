import { expect, it } from "vitest";
import { addDays, type Day } from "../../text/days";
import { dayLabels } from "./DailyCountLinePainter";
import { textWidth } from "./textWidth";
import { labelSize, thinLabels } from "./thinLabels";

const daysFrom = (first: string, count: number) =>
  Array.from({ length: count }, (_, index) => ({ day: addDays(first as Day, index) }));

it.each([4, 9.6, 0, -3])("labels days %d apart without overlaps", (step) => {
  const width = Math.max(64 * step, 0) + 32;
  const shown = thinLabels(dayLabels(daysFrom("2026-02-20", 65), { left: 16, step }), width);
  const ends = shown.map(({ x, text }) => {
    const half = textWidth(text, labelSize) / 2;
    return { left: x - half, right: x + half };
  });
  expect(ends[0]!.left).toBeGreaterThanOrEqual(0);
  expect(ends.slice(1).every(({ left }, index) => left >= ends[index]!.right + 6)).toBe(true);
});

it("always labels the first day, the last day and each first of a month", () => {
  const labels = thinLabels(dayLabels(daysFrom("2026-02-20", 65), { left: 16, step: 4 }), 300);
  expect(labels.filter(({ isFixed }) => isFixed).map(({ text }) => text)).toEqual(["20", "3/1", "4/1", "25"]);
});
