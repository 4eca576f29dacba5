import { expect, it } from "vitest";
import { type AnkiNotetype, ankiNotetype, noteField, StockKind } from "../../core/db/notetypes/AnkiNotetype";
import { stockNotetypeForKind } from "../../core/db/setup/buildStockNotetypes";
import { notetypeCategoryOf } from "./notetypeCategories";

const own = (kind: number, ...fields: string[]): AnkiNotetype =>
  ankiNotetype({
    id: 41 as AnkiNotetype["id"],
    name: "Mine",
    tmpls: [],
    originalStockKind: kind,
    flds: fields.map((name, ord) => noteField({ name, ord })),
  });

it.each<[what: string, notetype: AnkiNotetype, word: string]>([
  ["a learner's type with many fields", own(StockKind.basic, "Word", "Meaning", "Example"), "custom"],
  ["a learner's type with two fields", own(StockKind.none, "Word", "Meaning"), "basic"],
  ["a learner's choice questions", own(StockKind.none, "Question", "Options", "Answer"), "choice"],
  [
    "a type that came with a school book",
    { ...own(StockKind.none, "Word", "Meaning"), name: "选择性必修1" },
    "basic",
  ],
  ["typed blanks", stockNotetypeForKind(StockKind.typeToCompare), "occlusion"],
  ["masks on a picture", stockNotetypeForKind(StockKind.imageOcclusion), "occlusion"],
])("%s", (_, notetype, word) => {
  expect(notetypeCategoryOf(notetype).word).toBe(word);
});
