import { afterAll, expect, it, vi } from "vitest";
import { nextReminderTimes } from "./notifications";

vi.stubEnv("TZ", "Europe/Berlin");
afterAll(() => {
  vi.unstubAllEnvs();
});

const times = (clock: string, [hour, minute]: [number, number]) =>
  nextReminderTimes({ hour, minute }, new Date(clock).getTime(), 3).map((time) =>
    new Date(time).toLocaleString("sv-SE").slice(0, 16),
  );

it("reminds today if the time is still to come, and else from tomorrow", () => {
  expect(times("2026-01-31T09:00", [21, 0])[0]).toBe("2026-01-31 21:00");
  expect(times("2026-01-31T09:00", [7, 30])).toEqual([
    "2026-02-01 07:30",
    "2026-02-02 07:30",
    "2026-02-03 07:30",
  ]);
});

it("keeps to the hour when the clocks change", () => {
  expect(times("2026-03-28T09:00", [8, 0])).toEqual([
    "2026-03-29 08:00",
    "2026-03-30 08:00",
    "2026-03-31 08:00",
  ]);
});
