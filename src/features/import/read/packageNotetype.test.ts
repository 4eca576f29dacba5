import { describe, expect, it } from "vitest";
import { normalizePackageNotetypeMap, readPackageNotetype } from "./packageNotetype";

const notetype = (parts: object, fields = ["Front", "Back"], templates = [["{{Front}}", "{{Back}}"]]) => ({
  id: 1,
  name: "Vocabulary",
  flds: fields.map((name, ord) => ({ name, ord })),
  tmpls: templates.map(([qfmt, afmt], ord) => ({ name: `Card ${ord + 1}`, ord, qfmt, afmt })),
  ...parts,
});
const read = (json: object, isOwn = false) =>
  readPackageNotetype(json as Record<string, unknown>, { rootDeck: "Spanish", isOwn });

describe("the kind of a package's note type", () => {
  const cloze = notetype({ type: 1 }, ["Text", "Extra"], [["{{cloze:Text}}", "{{cloze:Text}}"]]);
  const reversed = notetype(
    {},
    ["Front", "Back"],
    [
      ["{{Front}}", "{{FrontSide}}{{Back}}"],
      ["{{Back}}", "{{FrontSide}}{{Front}}"],
    ],
  );

  it.each([
    ["is converted from the numbers of packages", notetype({ originalStockKind: 1 }), 1],
    ["(and reversed)", { ...reversed, originalStockKind: 2 }, 5],
    ["(optional reversed)", { ...reversed, originalStockKind: 3 }, 4],
    ["(type in)", notetype({ originalStockKind: 4 }), 2],
    ["(cloze)", { ...cloze, originalStockKind: 5 }, 3],
    ["(image mask)", { ...cloze, originalStockKind: 6 }, 6],
    ["never contradicts its type", { ...cloze, originalStockKind: 2 }, 3],
    ["is guessed from its fields", notetype({}), 1],
    [
      "is guessed from its templates",
      { ...reversed, flds: notetype({}, ["Front", "Back", "Notes"]).flds },
      5,
    ],
    ["is none for all others", notetype({}, ["Word", "Meaning"], [["{{Word}}", "{{Meaning}}"]]), 0],
  ])("%s", (_what, json, kind) => {
    expect(read(json).originalStockKind).toBe(kind);
  });

  it("is kept in packages of this app", () => {
    expect(read({ ...reversed, originalStockKind: 5 }, true).originalStockKind).toBe(5);
  });

  it("determines the names of the note type and its cards", () => {
    const { name, tmpls } = read({ ...reversed, originalStockKind: 2 });
    expect(name).toBe("Spanish正反双向");
    expect(tmpls.map((template) => template.name)).toEqual(["正反双向 (卡片 1)", "正反双向 (卡片 2)"]);
    const own = read(notetype({ name: " Spanish verbs " }, ["Word"], [["{{Word}}", ""]]));
    expect([own.name, own.tmpls[0]?.name]).toEqual(["Spanish verbs", "Card 1"]);
    expect(read(notetype({ name: "Verbs" }, ["Word"], [["{{Word}}", ""]])).name).toBe("Spanish Verbs");
  });
});

it("parses numbers that a package has stored as text", () => {
  const loose = {
    id: "12",
    name: 7,
    sortf: "two",
    usn: "?",
    did: "x",
    mod: "900",
    flds: [{ name: "Word", ord: "1", size: "large", tag: "" }, "not a field"],
  };
  expect(normalizePackageNotetypeMap(loose)).toEqual({
    id: 12,
    name: "7",
    sortf: 0,
    usn: -1,
    did: null,
    mod: 900,
    mtimeSecs: 900,
    flds: [{ name: "Word", ord: 1, size: 20, tag: null }, "not a field"],
  });
});
