import { expect, it } from "vitest";
import { buildStockNotetypes } from "../../core/db/setup/buildStockNotetypes";
import { BuiltinTemplates } from "./BuiltinTemplates";

it.each<[string, string, number | undefined, number]>([
  ["{{Front}}", "{{FrontSide}}<hr>{{Back}}", undefined, 1],
  ["{{Word}}", "{{Meaning}}", undefined, 0],
  ["{{Word}}", "{{Meaning}}", 7, 7],
  ["{{cloze:Text}}", "{{cloze:Text}}", 1, 3],
  ["{{Image}}{{cloze:Occlusions}}", "{{Image}}{{cloze:Occlusions}}", undefined, 6],
  ["{{Image}}", "{{Word}}", undefined, 0],
  ["{{type:cloze:Text}}", "{{cloze:Text}}", undefined, 9],
  ["{{Front}}", "{{type:Back}}", undefined, 2],
  ["{{Question}}{{Options}}", "{{Answer}}", undefined, 8],
])(
  "detects the kind of the front %s and the back %s, with the given kind %s, as %s",
  (qfmt, afmt, notetypeKind, kind) => {
    expect(BuiltinTemplates.detectKind({ qfmt, afmt, notetypeKind })).toBe(kind);
  },
);

it("recognizes every built-in note type", () => {
  for (const { tmpls, originalStockKind } of buildStockNotetypes("en")) {
    const { qfmt, afmt } = tmpls[0]!;
    expect(BuiltinTemplates.detectKind({ qfmt, afmt, notetypeKind: originalStockKind })).toBe(
      originalStockKind,
    );
  }
});
