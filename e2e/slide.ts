import type { Page } from "@playwright/test";

interface Point {
  x: number;
  y: number;
}

/** A finger that goes from one place to another: unlike a mouse, it may scroll what lies under it. */
export async function slide(page: Page, from: Point, to: Point, steps = 8) {
  const browser = await page.context().newCDPSession(page);
  const touch = (type: "touchStart" | "touchMove" | "touchEnd", touchPoints: Point[]) =>
    browser.send("Input.dispatchTouchEvent", { type, touchPoints });
  await touch("touchStart", [from]);
  for (let step = 1; step <= steps; step += 1) {
    const share = step / steps;
    await touch("touchMove", [{ x: from.x + (to.x - from.x) * share, y: from.y + (to.y - from.y) * share }]);
  }
  await touch("touchEnd", []);
}
