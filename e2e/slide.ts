import type { Page } from "@playwright/test";

interface Point {
  x: number;
  y: number;
}

interface SlideOptions {
  /** For each part of the way. */
  steps?: number;
  restMs?: number;
  /** Where it turns. */
  via?: Point;
}

/**
 * A finger that goes from one place to another: unlike a mouse, it may scroll what lies under it. One that rests first
 * takes along what can be moved.
 */
export async function slide(
  page: Page,
  from: Point,
  to: Point,
  { steps = 8, restMs = 0, via }: SlideOptions = {},
) {
  const browser = await page.context().newCDPSession(page);
  const touch = (type: "touchStart" | "touchMove" | "touchEnd", touchPoints: Point[]) =>
    browser.send("Input.dispatchTouchEvent", { type, touchPoints });
  await touch("touchStart", [from]);
  await page.waitForTimeout(restMs);
  let start = from;
  for (const end of via ? [via, to] : [to]) {
    for (let step = 1; step <= steps; step += 1) {
      const share = step / steps;
      await touch("touchMove", [
        { x: start.x + (end.x - start.x) * share, y: start.y + (end.y - start.y) * share },
      ]);
    }
    start = end;
  }
  await touch("touchEnd", []);
}
