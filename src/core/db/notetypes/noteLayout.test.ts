/*
 * Checks `noteLayout` against a table: each row holds a title, a note type and the complete layout
 * expected for it. The types are either stock ones or small ones built by `own`, then changed by
 * helpers that return copies. Together the rows reach all five editors.
 */
import { expect, it } from "vitest";
import type { NotetypeId } from "../ids";
import { stockNotetypeForKind } from "../setup/buildStockNotetypes";
import { type AnkiNotetype, ankiNotetype, cardTemplate, noteField, StockKind } from "./AnkiNotetype";
import { noteLayout } from "./noteLayout";

const stock = (kind: keyof typeof StockKind) => stockNotetypeForKind(StockKind[kind]);

/**
 * Each field's `ord` equals its index. `parts` is spread last and can replace any default. `qfmt`
 * matters for blanks, because the layout finds their text field through the first template's
 * question.
 */
function own(names: string[], parts: Partial<AnkiNotetype> = {}, qfmt = ""): AnkiNotetype {
  return ankiNotetype({
    id: 41 as NotetypeId,
    name: "own",
    flds: names.map((name, ord) => noteField({ name, ord })),
    tmpls: [cardTemplate({ name: "card", ord: 0, qfmt, afmt: "" })],
    ...parts,
  });
}
/**
 * A copy is needed because `noteLayout` caches by object: a type changed in place could get its
 * earlier layout back.
 */
const withField = (notetype: AnkiNotetype, name: string): AnkiNotetype => ({
  ...notetype,
  flds: [...notetype.flds, noteField({ name, ord: notetype.flds.length })],
});

/**
 * Gives the first two fields the tags 0 and 1, which the search for masks and picture tries before
 * names.
 */
const numbered = (notetype: AnkiNotetype): AnkiNotetype => ({
  ...notetype,
  flds: notetype.flds.map((field) => ({ ...field, tag: field.ord })),
});

const choice = { question: 0, options: 1, answer: 2, explanation: 3 };

// In the row with the text not in front, the template names `Text`, so the question is 1 and the
// back is the next field, 2. That leaves 0 and 3 as extras, and `Extra` gets no `note` role
// because it is already the back.
it.each<[string, AnkiNotetype, ReturnType<typeof noteLayout>]>([
  ["two sides", stock("basic"), { editor: "sides", positions: { question: 0, back: 1 }, extras: [] }],
  [
    "a built-in type with a field of the learner's",
    withField(stock("basic"), "Note"),
    { editor: "sides", positions: { question: 0, back: 1, note: 2 }, extras: [2] },
  ],
  [
    "an optional second card",
    stock("optionalReversed"),
    { editor: "sides", positions: { question: 0, back: 1, addReverse: 2 }, extras: [] },
  ],
  ["a choice question", stock("choice"), { editor: "choice", positions: choice, extras: [] }],
  [
    "an own type that plays the parts of a choice question, in another order",
    own(["选项", "题目", "答案", "Level"]),
    { editor: "choice", positions: { question: 1, options: 0, answer: 2 }, extras: [3] },
  ],
  [
    "an own type that is only called a choice",
    own(["Word", "Meaning", "Example"], { name: "My choice deck" }),
    { editor: "fields", positions: { question: 0, back: 1 }, extras: [2] },
  ],
  [
    "own blanks with further fields, the text not in front",
    own(["Title", "Text", "Extra", "Source"], { type: 1 }, "{{Title}} {{cloze:Text}}"),
    { editor: "cloze", positions: { question: 1, back: 2 }, extras: [0, 3] },
  ],
  [
    "blanks whose fields another program has numbered like those of a mask",
    numbered(own(["Text", "Image"], { type: 1 }, "{{cloze:Text}}")),
    { editor: "cloze", positions: { question: 0, back: 1 }, extras: [] },
  ],
  [
    "masks of a type without a kind, out of such a program",
    numbered(own(["Occlusion", "Image"], { type: 1 }, "{{cloze:Occlusion}}")),
    { editor: "occlusion", positions: { masks: 0, picture: 1 }, extras: [] },
  ],
  [
    "masks, whose picture comes first",
    stock("imageOcclusion"),
    { editor: "occlusion", positions: { masks: 1, picture: 0, note: 4 }, extras: [2, 3, 4] },
  ],
  [
    "masks in front, without tags",
    own(["Occlusion", "Image", "Title"], { originalStockKind: StockKind.imageOcclusion }),
    { editor: "occlusion", positions: { masks: 0, picture: 1 }, extras: [2] },
  ],
])("finds the roles of the fields: %s", (_, notetype, layout) => {
  // `toEqual` ignores keys that are undefined, but an unexpected role with a position fails.
  expect(noteLayout(notetype)).toEqual(layout);
});
