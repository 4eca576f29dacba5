/*
 * Checks when `FrameWatchdog` reports silence, on fake timers and with a stubbed `document`, whose
 * `hidden` the watchdog reads at every tick.
 */
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { FrameWatchdog } from "./FrameWatchdog";

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal("document", { hidden: false });
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

it("allows the first reply more time, because the browser has to start the process", () => {
  const silent = vi.fn();
  const watchdog = new FrameWatchdog(silent);
  const endWatch = watchdog.watch(() => {});
  vi.advanceTimersByTime(8000);
  expect(silent).not.toHaveBeenCalled();
  // Eight pings are unanswered by now, and the ninth tick would report. The reset sets the count
  // to 0 and the limit to 4, so the ticks up to 12 s only count, and the one at 13 s reports.
  watchdog.reset();
  vi.advanceTimersByTime(4000);
  expect(silent).not.toHaveBeenCalled();
  vi.advanceTimersByTime(1000);
  expect(silent).toHaveBeenCalledOnce();
  endWatch();
  vi.advanceTimersByTime(60_000);
  expect(silent).toHaveBeenCalledOnce();
});

it("accepts the reply of one frame for all, and pauses while the app is hidden", () => {
  const silent = vi.fn();
  const watchdog = new FrameWatchdog(silent);
  watchdog.watch(() => {});
  watchdog.watch(() => watchdog.reset());
  vi.advanceTimersByTime(60_000);
  vi.stubGlobal("document", { hidden: true });
  vi.advanceTimersByTime(60_000);
  expect(silent).not.toHaveBeenCalled();
});
