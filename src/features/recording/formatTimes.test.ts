import { expect, it } from "vitest";
import { formatDurationMmSs, formatTrimTime } from "./formatTimes";

it.each([
  [formatDurationMmSs, 65_999, "01:05"],
  [formatDurationMmSs, 3_725_000, "02:05"],
  [formatTrimTime, 65.4, "01:05.4"],
  [formatTrimTime, 5, "00:05.0"],
  [formatTrimTime, 59.96, "01:00.0"],
])("%O shows %d as %s", (format, time, text) => expect(format(time)).toBe(text));
