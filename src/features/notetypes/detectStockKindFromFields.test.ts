import { expect, it } from "vitest";
import { buildStockNotetypes } from "../../core/db/setup/buildStockNotetypes";
import { detectStockKindFromFields } from "./detectStockKindFromFields";

it.each<[string, string, number, number]>([
  ["Front,Back", "Vocabulary", 0, 1],
  ["FRONT,back", "Basic (type in the answer)", 0, 2],
  ["Front,Back", "Basic (and reversed card)", 0, 5],
  ["正面,背面", "双向卡片", 0, 5],
  ["Front,Back,Add Reverse", "x", 0, 4],
  ["Back,Front,Add Reverse", "x", 0, 0],
  ["Text,Back Extra", "x", 1, 3],
  ["Text,Back Extra", "My cloze", 0, 3],
  ["Text,Back Extra", "x", 0, 0],
  ["Image,Occlusions,Header,Back Extra,Comments", "x", 1, 6],
  ["Image,Occlusions,Header,Back Extra", "x", 1, 0],
  ["问题,选项A,答案", "x", 0, 8],
  ["A,B", "单选", 0, 0],
  ["题目,答案", "单选", 0, 8],
  ["", "choice", 0, 0],
])("detects the fields %s of the note type %s (%s) as kind %s", (fields, name, type, kind) => {
  // The order is given by `ord`, not by the list.
  const flds = fields
    .split(",")
    .map((fieldName, ord) => ({ name: fieldName, ord }))
    .reverse();
  expect(detectStockKindFromFields({ flds: fields ? flds : [], name, type })).toBe(kind);
});

it("recognizes most built-in note types by their fields", () => {
  const found = buildStockNotetypes("en").map((notetype) => [
    notetype.originalStockKind,
    detectStockKindFromFields(notetype),
  ]);
  // Both cloze types have the same fields.
  expect(found.filter(([kind, detected]) => kind !== detected)).toEqual([[9, 3]]);
});
