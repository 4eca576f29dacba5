import type { Page } from "@playwright/test";

interface Point {
  x: number;
  y: number;
}

interface SlideOptions {
  /** The number of touch events for each part of the way. */
  steps?: number;
  restMs?: number;
  /** A point where the finger changes its direction. */
  via?: Point;
}

/** Swipes with a finger, which can scroll, unlike a mouse. `restMs` makes it a long press that drags. */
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
