import type { Page } from "@playwright/test";

interface Point {
  x: number;
  y: number;
}

/**
 * A double tap whose second tap reaches the page late, as on a busy phone: after `between`. By its time stamp,
 * the finger touched the screen 200 ms after the first tap began. It lifts after `holdMs`.
 */
export async function tapTwice(page: Page, place: Point, between: () => Promise<unknown>, holdMs = 50) {
  const browser = await page.context().newCDPSession(page);
  const start = Date.now();
  const touch = (type: "touchStart" | "touchEnd", ms: number, ...touchPoints: Point[]) =>
    browser.send("Input.dispatchTouchEvent", { type, touchPoints, timestamp: (start + ms) / 1000 });
  await touch("touchStart", 0, place);
  await touch("touchEnd", 50);
  await between();
  await touch("touchStart", 200, place);
  if (holdMs > 50) await page.waitForTimeout(holdMs);
  await touch("touchEnd", 200 + holdMs);
}
