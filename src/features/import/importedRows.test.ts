/*
 * Checks that rows with text in their number columns get real numbers, that note fields are split,
 * and that a count can be absent.
 */
import { expect, it } from "vitest";
import { firstIntOfRows, normalizeImportedCardMap, splitImportedNoteFields } from "./importedRows";

it("reads numbers out of a package that writes all columns as text", () => {
  // Unreadable numbers get the default of their column: -1 for `usn`, 2500 for `factor`, 0 for
  // `lapses`. The unlisted `other` stays text.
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

it("splits the fields of a note", () => {
  const note = { id: "1", guid: 5, mid: "2", usn: "", flds: "a\x1fb", sfld: 3, tags: "x" };
  expect(splitImportedNoteFields(note)).toMatchObject({
    id: 1,
    guid: "5",
    mid: 2,
    usn: -1,
    flds: ["a", "b"],
    sfld: "3",
  });
  // Without `flds` a note still has one field, which is empty.
  expect(splitImportedNoteFields({ id: 1, guid: "g", mid: 2 }).flds).toEqual([""]);
});

it("reads a count", () => {
  expect(firstIntOfRows([{ n: "12" }])).toBe(12);
  expect(firstIntOfRows([{ n: null }])).toBeUndefined();
  expect(firstIntOfRows([])).toBeUndefined();
});
