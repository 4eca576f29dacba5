import { expect, it } from "vitest";
import { formatIntervalLabel } from "./formatIntervalLabel";

const minute = 60_000;
const day = 1440 * minute;

it.each([
  [-5 * minute, "<10分"],
  [minute / 2, "<10分"],
  [minute, "<10分"],
  [5.5 * minute, "5分钟"],
  [59.9 * minute, "59分钟"],
  [90 * minute, "1小时"],
  [29 * day, "29天"],
  [33 * day, "1个月"],
  [36 * day, "1.2个月"],
  [45 * day, "1.5个月"],
  [364 * day, "12个月"],
  [365 * day, "1年"],
  [400 * day, "1.1年"],
  [3700 * day, "10年"],
])("formats %d ms as %s", (interval, zh) => {
  expect(formatIntervalLabel(interval).zh).toBe(zh);
});
