import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { fixedClock } from "../../platform/Clock";
import { createContainer } from "./createContainer";
import { clockProvider } from "./services";
import { todayProvider } from "./todayProvider";

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

it("changes at midnight while it is in use", () => {
  const clock = fixedClock("2026-03-09T22:59:30");
  const app = createContainer([clockProvider.provide(clock)]);
  const changes: string[] = [];
  const stop = app.sub(todayProvider, () => changes.push(app.get(todayProvider)));
  clock.set("2026-03-09T23:00:00");
  vi.advanceTimersByTime(30_000);
  expect(changes).toEqual([]);
  clock.set("2026-03-10T00:00:00");
  vi.advanceTimersByTime(3_600_000);
  expect(changes).toEqual(["2026-03-10"]);
  stop();
  expect(vi.getTimerCount()).toBe(0);
});
