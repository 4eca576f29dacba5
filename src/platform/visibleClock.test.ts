import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { visibleClock } from "./visibleClock";

const page = Object.assign(new EventTarget(), { hidden: false });
const show = (isVisible: boolean) => {
  page.hidden = !isVisible;
  page.dispatchEvent(new Event("visibilitychange"));
};

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal("document", page);
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

it("stops while the app is hidden", () => {
  const clock = visibleClock();
  const start = clock.now();
  const passed = () => clock.now() - start;
  vi.advanceTimersByTime(2000);
  show(false);
  vi.advanceTimersByTime(60_000);
  expect(passed()).toBe(2000);
  show(true);
  vi.advanceTimersByTime(500);
  expect(passed()).toBe(2500);
  // Setting the phone's clock has no effect.
  vi.setSystemTime(0);
  expect(passed()).toBe(2500);
});
