import { expect, it } from "vitest";
import {
  type AnkiNotetype,
  ankiNotetype,
  cardTemplate,
  noteField,
  StockKind,
} from "../../core/db/AnkiNotetype";
import { AnkiNotetypeRepository } from "../../core/db/AnkiNotetypeRepository";
import type { CardId, DeckId, NotetypeId } from "../../core/db/ids";
import { stockNotetypeForKind } from "../../core/db/setup/buildStockNotetypes";
import { openTestCollection } from "../../core/db/setup/openTestCollection";
import { addTestCards } from "../study/schedule/addTestCards";
import type { CreateCardState } from "./CreateCardState";
import { optionLabel } from "./choiceOptions";
import { loadInitial } from "./loadInitial";
import type { CreateCardParams } from "./pages";

const verbs = 7 as DeckId;
const stock = (kind: keyof typeof StockKind) => stockNotetypeForKind(StockKind[kind]).id;

/** As an import leaves them: of a built-in kind, with fields and templates of their own. */
function imported(id: number, kind: number, fields: string[], templates = ["{{Word}}"]): AnkiNotetype {
  return ankiNotetype({
    id: id as NotetypeId,
    name: `imported ${id}`,
    originalStockKind: kind,
    flds: fields.map((name, ord) => noteField({ name, ord })),
    tmpls: templates.map((qfmt, ord) => cardTemplate({ name: qfmt, ord, qfmt, afmt: "" })),
  });
}
const vocabulary = imported(41, StockKind.basic, ["Word", "Meaning", "Example", "Sound"]);
const pair = imported(42, StockKind.typeAnswer, ["Word", "Meaning"], ["{{Word}}", "{{Meaning}}"]);

async function load(
  { mid = stock("basic"), fields, before }: { mid?: NotetypeId; fields: string[]; before?: string },
  params: CreateCardParams = { cardId: 1 as CardId },
): Promise<CreateCardState> {
  const database = await openTestCollection();
  await database.runInDatabaseTransaction(async (transaction) => {
    for (const notetype of [vocabulary, pair])
      await AnkiNotetypeRepository.addNotetype(transaction, notetype, { now: Date.now() });
    await transaction.runStatement(
      "INSERT INTO decks (id, name, mtime_secs, usn, common, kind) VALUES (?, 'Verbs', 0, -1, x'', x'')",
      [verbs],
    );
  });
  await addTestCards(database, [{ did: verbs, mid, fields }]);
  if (before) await database.runInDatabaseTransaction((transaction) => transaction.runStatement(before));
  return loadInitial(database, params);
}

const options = (...texts: string[]) => texts.map((text, index) => ({ label: optionLabel(index), text }));

it.each<[string, Parameters<typeof load>[0], NotetypeId | undefined, Partial<CreateCardState>]>([
  [
    "an imported note keeps its type and all its fields",
    {
      mid: vocabulary.id,
      fields: ["aller", "to go", "je vais", "[sound:a.mp3]"],
      before: "UPDATE notes SET tags = ' fr  verbs '",
    },
    vocabulary.id,
    {
      frontText: "aller",
      backText: "to go",
      noteText: "",
      extraFieldValues: { 2: "je vais", 3: "[sound:a.mp3]" },
      tags: ["fr", "verbs"],
    },
  ],
  [
    "so does one with options of its own",
    { mid: vocabulary.id, fields: ["2 + 2?", "A. 3<br>B. 4", "B", ""] },
    vocabulary.id,
    { backText: "A. 3<br>B. 4", extraFieldValues: { 2: "B", 3: "" } },
  ],
  [
    "an imported type has a typed answer",
    { mid: pair.id, fields: ["a", "b"] },
    pair.id,
    { cardMode: "typeAnswer" },
  ],
  [
    "a dog is no option",
    { fields: ["un chien", "a dog", "noun"] },
    stock("basic"),
    { backText: "a dog", noteText: "noun" },
  ],
  [
    "neither is a single line with a letter",
    { fields: ["auteur", "A. Dumas", "D"] },
    stock("basic"),
    { backText: "A. Dumas", noteText: "D" },
  ],
  [
    "a question with options in a plain note is a choice question",
    { fields: ["2 + 2?", "A. 3<br>B. 4", "B", "Count!"] },
    stock("choice"),
    { choiceOptions: options("3", "4"), choiceAnswer: "B", choiceExplanation: "Count!" },
  ],
  [
    "options keep their pictures, and an empty one stays empty",
    {
      mid: stock("choice"),
      fields: ["?", '<div>A. <b>cat</b> <img src="c.png"></div><div>B. dog</div>C.', "C, a"],
    },
    stock("choice"),
    { choiceOptions: options('cat <img src="c.png">', "dog", ""), choiceAnswer: "A,C" },
  ],
  [
    "letters may be full-width",
    { mid: stock("choice"), fields: ["?", "Ａ、苹果<br>ｂ）香蕉", "ｂ", "", "水果"] },
    stock("choice"),
    { choiceOptions: options("苹果", "香蕉"), choiceAnswer: "B", noteText: "水果" },
  ],
  [
    "an answer that names no option is asked for again",
    { mid: stock("choice"), fields: ["?", "A cat<br>B dog", "bird"] },
    stock("choice"),
    { choiceOptions: options("cat", "dog"), choiceAnswer: "" },
  ],
  [
    "fields beyond the layout are kept in their places",
    { mid: stock("optionalReversed"), fields: ["front", "back", " ", "note", "more", "most"] },
    stock("optionalReversed"),
    { addReverse: false, noteText: "note", extraFieldValues: { 4: "more", 5: "most" } },
  ],
  [
    "a note whose type is gone waits for another",
    { mid: 99 as NotetypeId, fields: ["a", "b", "c"] },
    undefined,
    { frontText: "a", backText: "b", noteText: "", extraFieldValues: { 2: "c" } },
  ],
])("%s", async (_, note, notetype, expected) => {
  const state = await load(note);
  expect(state).toMatchObject({ ...expected, noteId: 1, cardId: 1 });
  expect(state.extraFieldValues).toEqual(expected.extraFieldValues ?? {});
  expect(state.selectedNotetype?.id).toBe(notetype);
  expect(state.selectedDeck?.name).toBe("Verbs");
});

it("begins a new note where it was asked to, and for a card that lost its note", async () => {
  const wanted = await load({ fields: ["a", "b"] }, { deckId: verbs, notetypeId: stock("cloze") });
  expect(wanted).toMatchObject({ frontText: "", selectedDeck: { id: verbs }, choiceAnswer: "A" });
  expect([wanted.noteId, wanted.selectedNotetype?.id]).toEqual([undefined, stock("cloze")]);

  const lost = await load({ fields: ["a", "b"], before: "DELETE FROM notes" });
  expect(lost).toMatchObject({ frontText: "", selectedDeck: { id: verbs } });
  expect([lost.noteId, lost.cardId, lost.selectedNotetype?.id]).toEqual([
    undefined,
    undefined,
    stock("basic"),
  ]);
});
