import { expect, it } from "vitest";
import { validateTemplate } from "./validateTemplate";

const fieldNames = ["A", "B"];
const cloze = { qfmt: "{{cloze:A}}", afmt: "{{cloze:A}}{{B}}" };
const typing = { qfmt: "{{A}}{{type:B}}", afmt: "{{FrontSide}}{{B}}" };

it.each([
  ["{{A}}", "{{FrontSide}}{{B}}", undefined, undefined],
  ["{{tts en_US voices=x:A}}{{Deck}}{{Tags}}", "{{text:hint:B}}", undefined, undefined],
  ["{{A}}{{Slip}}{{Other}}", "{{B}}", undefined, undefined],
  ["{{A}}{{Slip}}{{Other}}", "{{B}}{{Third}}", undefined, "unknownFields"],
  ["{{#A}}{{#B}}{{A}}{{/A}}", "{{B}}", undefined, undefined],
  ["{{#A}}{{A}}{{/B}}{{/A}}", "{{B}}", undefined, "openSection"],
  ["{{A}}", "{{^B}}none", undefined, "openSection"],
  ["Which one?", "{{B}}", undefined, "emptyQuestion"],
  ["<b>{{cloze:A}}</b>", "{{cloze:A}}{{B}}", cloze, undefined],
  ["{{A}}", "{{cloze:A}}", cloze, "lostFilter"],
  ["{{cloze:A}}", "{{A}}", cloze, "lostFilter"],
  ["{{B}}", "{{cloze:A}}", cloze, "lostFilter"],
  ["{{A}}<p>{{type:B}}</p>", "{{A}}{{B}}", typing, undefined],
  ["{{A}}", "{{FrontSide}}{{B}}", typing, "lostFilter"],
])("%s with %s instead of %j: %s", (qfmt, afmt, before, kind) => {
  expect(validateTemplate({ qfmt, afmt, fieldNames, before })?.kind).toBe(kind);
});
