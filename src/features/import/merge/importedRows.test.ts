/*
 * Checks the defaults for unreadable numbers and the repair of implausible change times.
 */
import { expect, it } from "vitest";
import { changeTime, normalizeImportedCardMap } from "./importedRows";

it("parses the numbers of a package that stores all columns as text", () => {
  const row = { id: "12", due: 7, usn: "x", factor: "abc", queue: "-1", lapses: "", data: null, other: "5" };
  expect(normalizeImportedCardMap(row)).toEqual({
    id: 12,
    due: 7,
    usn: -1,
    factor: 2500,
    queue: -1,
    lapses: 0,
    data: null,
    other: "5",
  });
});

// The second time exceeds 100,000,000,000, so it is divided by 1000 and rounded down. The third is
// over a day past `now`, so the earlier creation date replaces it.
it.each([
  ["in seconds", 1_700_000_000, 1_700_000_000],
  ["in milliseconds", 1_700_000_000_123, 1_700_000_000],
  ["by a clock that is years ahead", 1_900_000_000, 1_600_000_000],
])("reads the time of a change that was stored %s", (_what, mod, time) => {
  expect(changeTime(mod, { created: 1_600_000_000, now: 1_800_000_000 })).toBe(time);
});
