import { expect, it } from "vitest";
import { normalizeImportedCardMap } from "./importedRows";

it("reads numbers out of a package that writes all columns as text", () => {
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
