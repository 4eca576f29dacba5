import type { Page } from "@playwright/test";

interface Point {
  x: number;
  y: number;
}

/** Swipes within 65 ms. With time stamps, the browser sees a quick finger on a busy machine, too. */
export async function flick(page: Page, from: Point, to: Point) {
  const browser = await page.context().newCDPSession(page);
  const start = Date.now();
  const touch = (type: "touchStart" | "touchMove" | "touchEnd", ms: number, ...touchPoints: Point[]) =>
    browser.send("Input.dispatchTouchEvent", { type, touchPoints, timestamp: (start + ms) / 1000 });
  const way = [1, 2, 3, 4, 5, 6].map((step) => ({
    x: from.x + ((to.x - from.x) * step) / 6,
    y: from.y + ((to.y - from.y) * step) / 6,
  }));
  await Promise.all([
    touch("touchStart", 0, from),
    ...way.map((point, index) => touch("touchMove", (index + 1) * 10, point)),
    touch("touchEnd", 65),
  ]);
}
