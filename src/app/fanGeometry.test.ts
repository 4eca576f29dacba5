import { expect, it } from "vitest";
import { boxHeight, entryAt, fanBottom, fanPosition, isInMenuZone } from "./fanGeometry";

it("selects the entry that lies under the finger", () => {
  for (const count of [1, 2, 3]) {
    for (let index = 0; index < count; index += 1) {
      const { left, top } = fanPosition(index, count);
      const middle = { x: left + 22 - 90, y: top + 22 - 90 + boxHeight - fanBottom };
      expect(entryAt(middle, count)).toBe(index);
      expect(isInMenuZone(middle)).toBe(true);
    }
  }
});

it("selects the entry that is visible there while the disc is still rotating", () => {
  const left = { x: -50, y: 66 };
  expect([-180, -135, -90, -45, 0].map((turn) => entryAt(left, 4, (turn * Math.PI) / 180))).toEqual([
    undefined,
    3,
    2,
    1,
    0,
  ]);
});

it.each([
  ["on the centre button", { x: 0, y: 76 }, true],
  ["outside the fan", { x: 120, y: 60 }, false],
  ["below it", { x: 60, y: 110 }, false],
])("selects nothing %s", (_place, point, isInside) => {
  expect(entryAt(point, 3)).toBeUndefined();
  expect(isInMenuZone(point)).toBe(isInside);
});
