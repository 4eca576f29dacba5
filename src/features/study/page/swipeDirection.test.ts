import { expect, it } from "vitest";
import { swipeDirection } from "./swipeDirection";

it.each([
  [{ dx: 59 }, undefined],
  [{ dx: 61 }, "right"],
  [{ dx: 6, vx: 300 }, "right"],
  [{ dx: -61, dy: 40 }, "left"],
  [{ dx: -6, vx: -300 }, "left"],
  [{ dy: -51 }, "up"],
  [{ dy: 6, vy: 300 }, "down"],
  [{ dy: 49 }, undefined],
  // Mostly downwards, but not far enough. The sideways part alone counts as a flick.
  [{ dx: 30, dy: 40, vx: 300 }, "right"],
])("a card released at %j goes %s", (swipe, direction) => {
  expect(swipeDirection({ dx: 0, dy: 0, vx: 0, vy: 0, ...swipe })).toBe(direction);
});
