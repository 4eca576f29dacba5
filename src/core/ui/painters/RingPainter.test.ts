import { expect, it } from "vitest";
import { sliceAt } from "./RingPainter";

const slices = [1, 0, 0, 2].map((count) => ({ count, colour: "" }));
const ring = { inner: 6, outer: 10 };

it.each([
  ["just right of the top", { x: 0.1, y: -8 }, 0],
  ["just left of the top", { x: -0.1, y: -8 }, 3],
  ["below", { x: 0, y: 8 }, 3],
  ["in the hole", { x: 1, y: 1 }, undefined],
  ["beside the ring", { x: 9, y: 9 }, undefined],
])("finds the slice under a finger %s", (_, at, slice) => {
  expect(sliceAt(slices, at, ring)).toBe(slice);
});

it("finds none in a ring without slices", () => {
  expect(sliceAt([{ count: 0, colour: "" }], { x: 0, y: -8 }, ring)).toBeUndefined();
});
