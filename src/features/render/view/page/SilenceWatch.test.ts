/*
 * Drives `SilenceWatch` second by second with fake timers and counts its calls of `silent`, while
 * a stubbed `document` decides whether the app counts as hidden.
 */
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { SilenceWatch } from "./SilenceWatch";

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal("document", { hidden: false });
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

it("lets the browser start the process, and later takes silence for a script without end", () => {
  const silent = vi.fn();
  const watch = new SilenceWatch(silent);
  const endWatch = watch.watch(() => {});
  vi.advanceTimersByTime(8000);
  expect(silent).not.toHaveBeenCalled();
  watch.heard();
  vi.advanceTimersByTime(4000);
  expect(silent).not.toHaveBeenCalled();
  vi.advanceTimersByTime(1000);
  expect(silent).toHaveBeenCalledOnce();
  endWatch();
  vi.advanceTimersByTime(60_000);
  expect(silent).toHaveBeenCalledOnce();
});

it("hears of all frames by the one that answers, and waits for none while the app is out of sight", () => {
  const silent = vi.fn();
  const watch = new SilenceWatch(silent);
  watch.watch(() => {});
  // The first frame never answers. This one calls `heard` during each round of pings, which puts
  // the shared count back to 0, so 60 rounds pass without a report.
  watch.watch(() => watch.heard());
  vi.advanceTimersByTime(60_000);
  vi.stubGlobal("document", { hidden: true });
  vi.advanceTimersByTime(60_000);
  expect(silent).not.toHaveBeenCalled();
});
