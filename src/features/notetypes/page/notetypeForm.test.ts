import { expect, it } from "vitest";
import type { NotetypeId } from "../../../core/db/ids";
import { ankiNotetype, cardTemplate, noteField, StockKind } from "../../../core/db/notetypes/AnkiNotetype";
import { noteLayout } from "../../../core/db/notetypes/noteLayout";
import { stockNotetypeForKind } from "../../../core/db/setup/buildStockNotetypes";
import { openTestCollection } from "../../../core/db/setup/openTestCollection";
import { addTestCards } from "../../schedule/addTestCards";
import {
  editNotetypeForm,
  firstError,
  formErrors,
  isMoreThan,
  lossesOf,
  type NotetypeForm,
  newNotetype,
  newNotetypeForm,
  notetypeEdit,
  shownName,
  withCopyOf,
  withField,
  withNewField,
  withoutField,
} from "./notetypeForm";

const now = 1_700_000_000_000;
const at = { now, language: "en" } as const;
const named = (form: NotetypeForm) => ({ ...form, name: "Mine" });
const rename = (form: NotetypeForm, index: number, name: string) =>
  withField(form, form.fields[index]!.key, { name });
const words = ankiNotetype({
  id: 7 as NotetypeId,
  name: "Words",
  flds: ["Word", "Word", "a:b"].map((name, ord) => noteField({ name, ord })),
  tmpls: [cardTemplate({ name: "Card 1", ord: 0, qfmt: "{{Word}}", afmt: "{{a:b}}" })],
});

it("creates a note type whose first field is the question", () => {
  const form = named(withNewField(newNotetypeForm(now), at));
  const made = newNotetype(form, now);
  expect(made.flds.map((field) => field.name)).toEqual(["Front", "Back", "Field 3"]);
  expect(made.tmpls).toMatchObject([
    { qfmt: "{{Front}}", afmt: "{{FrontSide}}<hr id=answer>\n{{Back}}<br>\n{{Field 3}}" },
  ]);
  const cloze = newNotetype({ ...form, isCloze: true, fields: form.fields.slice(0, 1) }, now);
  expect(cloze).toMatchObject({
    type: 1,
    tmpls: [{ qfmt: "{{cloze:Front}}", afmt: "{{cloze:Front}}<br>\n" }],
  });
});

it("shows the name of an imported type in the learner's language, and keeps it unless they change it", () => {
  const form = editNotetypeForm({ ...words, name: "French文字遮罩", originalStockKind: StockKind.cloze });
  expect(shownName(form).en).toBe("French Text Mask");
  expect(form.name).toBe("French文字遮罩");
  expect(shownName(named(form)).en).toBe("Mine");
});

it("gives a new field an unused name", () => {
  const form = withNewField(newNotetypeForm(now), at);
  const shorter = withoutField(form, form.fields[1]!.key);
  expect(withNewField(shorter, at).fields.map(({ field }) => field.name)).toEqual([
    "Front",
    "Field 3",
    "Field 4",
  ]);
});

it.each<[what: string, form: NotetypeForm, refused: string | undefined]>([
  ["no name", newNotetypeForm(now), "note type name"],
  ["a field without a name", rename(named(newNotetypeForm(now)), 0, " "), "field name"],
  ["two fields with the same name", rename(named(newNotetypeForm(now)), 1, " Front"), "already"],
  ["a name that is invalid in a template", rename(named(newNotetypeForm(now)), 1, "a:b"), "can't contain"],
  ["invalid names that were imported", editNotetypeForm(words), undefined],
  [
    "a cloze type without a cloze template",
    { ...editNotetypeForm(words), isCloze: true },
    "has cloze fields",
  ],
  [
    "no cloze type with a copied cloze template",
    { ...withCopyOf(named(newNotetypeForm(now)), stockNotetypeForKind(3), at), isCloze: false },
    "needs cloze fields",
  ],
  [
    "no cloze type with a cloze template",
    { ...editNotetypeForm(stockNotetypeForKind(3)), isCloze: false },
    "needs cloze fields",
  ],
])("%s", (_, form, refused) => {
  const error = firstError(formErrors(form))?.en;
  if (refused) expect(error).toContain(refused);
  else expect(error).toBeUndefined();
});

it("copies the templates of another type, renames fields in them, and keeps texts at their positions", () => {
  const source = stockNotetypeForKind(5);
  const form = rename(withCopyOf(named(newNotetypeForm(now)), source, at), 0, "Question");
  const made = newNotetype(form, now);
  expect(made.tmpls.map(({ name, qfmt, preventDeletion }) => [name, qfmt, preventDeletion])).toEqual([
    ["Q&A (and reversed) 1", "{{Question}}", false],
    ["Q&A (and reversed) 2", "{{Back}}", false],
  ]);
  const edited = withCopyOf(editNotetypeForm(words), source, at);
  expect(notetypeEdit({ ...edited, before: words }).fields).toMatchObject([
    { origin: 0, nameInTemplates: "Front" },
    { origin: 1, nameInTemplates: "Back" },
  ]);
});

it("translates the copied fields of a built-in type, and keeps their roles", () => {
  const source = stockNotetypeForKind(StockKind.choice);
  const made = newNotetype(withCopyOf(named(newNotetypeForm(now)), source, { now, language: "zh" }), now);
  expect(made.flds.map(({ name }) => name)).toEqual(["题目", "选项", "答案", "解析"]);
  expect(made.tmpls[0]?.qfmt).toContain("{{题目}}");
  expect(noteLayout(made)).toMatchObject({ editor: "choice", positions: noteLayout(source).positions });
});

it("notices that another text is lost if the learner removes one more field", async () => {
  const database = await openTestCollection();
  await addTestCards(database, [{ mid: words.id, fields: ["aller", "to go", "je vais"] }]);
  const shorter = withCopyOf(editNotetypeForm(words), stockNotetypeForKind(StockKind.basic), at);
  const agreed = await lossesOf(database, shorter);
  expect(agreed.notes).toBe(1);
  expect(isMoreThan(await lossesOf(database, named(shorter)), agreed)).toBe(false);
  const shortest = withoutField(shorter, shorter.fields[1]!.key);
  expect(isMoreThan(await lossesOf(database, shortest), agreed)).toBe(true);
});
