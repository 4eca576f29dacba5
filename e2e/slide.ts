import type { Page } from "@playwright/test";

interface Point {
  x: number;
  y: number;
}

/**
 * A finger that goes from one place to another: unlike a mouse, it may scroll what lies under it. One that rests first
 * takes along what can be moved.
 */
export async function slide(page: Page, from: Point, to: Point, { steps = 8, restMs = 0 } = {}) {
  const browser = await page.context().newCDPSession(page);
  const touch = (type: "touchStart" | "touchMove" | "touchEnd", touchPoints: Point[]) =>
    browser.send("Input.dispatchTouchEvent", { type, touchPoints });
  await touch("touchStart", [from]);
  await page.waitForTimeout(restMs);
  for (let step = 1; step <= steps; step += 1) {
    const share = step / steps;
    await touch("touchMove", [{ x: from.x + (to.x - from.x) * share, y: from.y + (to.y - from.y) * share }]);
  }
  await touch("touchEnd", []);
}
