import { expect, it } from "vitest";
import type { LineBox } from "./findLineBoxes";
import { inReadingOrder } from "./inReadingOrder";

const line = (x: number, y: number, width: number, height = 10): LineBox => ({
  centre: { x, y },
  width,
  height,
  angle: 0,
});
const six = [20, 40, 60, 80, 100, 120];

it("reads columns one after the other, below their common title", () => {
  const title = line(110, 0, 200);
  const [left, right] = [50, 170].map((x) => six.map((y) => line(x, y, 100)));
  const mixed = [...right!, title, ...left!];
  expect(inReadingOrder(mixed)).toEqual([title, ...left!, ...right!].map((each) => [each]));
});

it("reads a word and its meaning as one row", () => {
  const rows = six.map((y, index) => [line(30, y, 25 + 5 * index), line(170, y + 1, 100)]);
  expect(inReadingOrder(rows.flat().toReversed())).toEqual(rows);
});

it("reads vertical lines from right to left", () => {
  const [first, second] = [line(80, 50, 10, 100), line(50, 40, 10, 80)];
  expect(inReadingOrder([second, first])).toEqual([[first], [second]]);
});
