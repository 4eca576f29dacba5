import { expect, it } from "vitest";
import type { NotetypeId } from "../../core/db/ids";
import { type AnkiNotetype, ankiNotetype, noteField, StockKind } from "../../core/db/notetypes/AnkiNotetype";
import { stockNotetypeForKind } from "../../core/db/setup/buildStockNotetypes";
import { countDropped, selectNotetype, undoNotetypeSwitch } from "./selectNotetype";

const stock = (kind: keyof typeof StockKind) => stockNotetypeForKind(StockKind[kind]);
const own = (...names: string[]): AnkiNotetype =>
  ankiNotetype({
    id: 41 as NotetypeId,
    name: "own",
    flds: names.map((name, ord) => noteField({ name, ord })),
    tmpls: [],
  });

it.each<[string, AnkiNotetype, string[], AnkiNotetype, string[], number]>([
  ["two sides to blanks", stock("basic"), ["a", "b"], stock("cloze"), ["a", "b"], 0],
  ["blanks to two sides", stock("cloze"), ["{{c1::a}} b", "c"], stock("basic"), ["a b", "c"], 1],
  [
    "two sides to an optional second card",
    stock("basic"),
    ["a", "b"],
    stock("optionalReversed"),
    ["a", "b", "y"],
    0,
  ],
  [
    "a choice to two sides",
    stock("choice"),
    ["q", "A. x<br>B. y", "B", "why"],
    stock("basic"),
    ["q", "y"],
    2,
  ],
  [
    "a choice whose answer names no option",
    stock("choice"),
    ["q", "A. x<br>B. y", "See page 3", ""],
    stock("basic"),
    ["q", "See page 3"],
    1,
  ],
  [
    "a choice whose marked option is still empty",
    stock("choice"),
    ["q", "A. x<br>B. y", "C", ""],
    stock("basic"),
    ["q", ""],
    1,
  ],
  [
    "fields with the same names",
    own("Word", "Meaning", "Source"),
    ["a", "b", "c"],
    own("Source", "Word"),
    ["a", "b"],
    1,
  ],
  ["an unknown type", undefined as never, ["a", "b", "c"], stock("basic"), ["a", "b"], 1],
])("moves texts to another note type: %s", (_, before, fields, next, movedTexts, droppedCount) => {
  const state = { selectedNotetype: before, fields, hasChosenDeck: false, tags: [] };
  const { history, ...switched } = selectNotetype(state, next);
  expect(switched).toEqual({ ...state, selectedNotetype: next, fields: movedTexts });
  expect(countDropped({ ...switched, history })).toBe(droppedCount);
});

it("keeps text that was typed after the switch when undoing it", () => {
  const before = {
    selectedNotetype: stock("choice"),
    fields: ["q", "A. x<br>B. y", "B", "why"],
    hasChosenDeck: false,
    tags: [],
  };
  const switched = selectNotetype(before, stock("basic"));
  const undo = (...fields: string[]) => {
    const { history, ...undone } = undoNotetypeSwitch({ ...switched, fields, tags: ["new"] });
    return { state: undone, droppedCount: countDropped({ ...undone, history }) };
  };
  expect(undo("q", "y")).toEqual({ state: { ...before, tags: ["new"] }, droppedCount: 0 });
  expect(undo("question", "y").state.fields).toEqual(["question", "A. x<br>B. y", "B", "why"]);
  expect(undo("q", "because").droppedCount).toBe(1);
});

it("brings back the texts of several note types, one after the other", () => {
  const fields = ["q", "A. x<br>B. y", "B", "why"];
  const choice = { selectedNotetype: stock("choice"), fields, hasChosenDeck: false, tags: [] };
  const twoSides = { ...selectNotetype(choice, stock("basic")), fields: ["q", "typed"] };
  const picture = selectNotetype(twoSides, stock("imageOcclusion"));
  expect(undoNotetypeSwitch(picture).fields).toEqual(["q", "typed"]);
  expect(undoNotetypeSwitch(undoNotetypeSwitch(picture)).fields).toEqual(fields);
});
