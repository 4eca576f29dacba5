import { beforeEach, expect, it } from "vitest";
import { fieldSeparator } from "../AnkiNote";
import type { AppDatabase } from "../engine/AppDatabase";
import { changeCollection } from "../engine/changeCollection";
import { type CardId, type DeckId, defaultDeckId, type NoteId, type NotetypeId } from "../ids";
import {
  type AnkiNotetype,
  ankiNotetype,
  cardTemplate,
  noteField,
  StockKind,
} from "../notetypes/AnkiNotetype";
import { AnkiNotetypeRepository, type EditedField } from "../notetypes/AnkiNotetypeRepository";
import { stockNotetypeForKind } from "../setup/buildStockNotetypes";
import { openTestCollection } from "../setup/openTestCollection";
import { saveEditedNote, saveNewNote } from "./noteWrites";

const now = 1_700_000_000_500;
const verbs = 7 as DeckId;
const stock = (kind: keyof typeof StockKind) => stockNotetypeForKind(StockKind[kind]);

/** A note type of an import: of a built-in kind, with other fields and templates. */
const imported = (id: number, kind: number, parts: Partial<AnkiNotetype> = {}) =>
  ankiNotetype({
    id: id as NotetypeId,
    name: `imported ${id}`,
    originalStockKind: kind,
    flds: ["A", "B", "C", "D", "E", "F"].map((name, ord) => noteField({ name, ord })),
    tmpls: [0, 1, 2].map((ord) => cardTemplate({ name: `${ord}`, ord, qfmt: "{{cloze:A}}", afmt: "" })),
    ...parts,
  });

let database: AppDatabase;
beforeEach(async () => {
  database = await openTestCollection();
  await database.runInDatabaseTransaction((transaction) =>
    transaction.runStatement(
      "INSERT INTO decks (id, name, mtime_secs, usn, common, kind) VALUES (?, 'Verbs', 0, -1, x'', x'')",
      [verbs],
    ),
  );
});

async function add(notetype: AnkiNotetype, fields: string[], tags: string[] = [], deckId = defaultDeckId) {
  const outcome = await changeCollection(database, (transaction) =>
    saveNewNote(transaction, { notetype, fields, tags, deckId, now }),
  );
  if (!outcome.ok) throw new Error(outcome.error.en);
  return outcome.value;
}

const edit = (id: NoteId, notetype: AnkiNotetype, fields: string[], moveTo?: DeckId) =>
  changeCollection(database, (transaction) =>
    saveEditedNote(transaction, {
      id,
      notetype,
      fields,
      tags: [],
      deckId: moveTo ?? defaultDeckId,
      movesCards: moveTo !== undefined,
      now: now + 5000,
    }),
  );

type CardRow = { id: CardId; ord: number; did: number; ivl: number; due: number };
const cardsOf = (id: NoteId) =>
  database.runSelect<CardRow>("SELECT id, ord, did, ivl, due FROM cards WHERE nid = ? ORDER BY ord", [id]);

/** Gives each card a different schedule, and moves the second one to another deck. */
const study = () =>
  database.runInDatabaseTransaction(async (transaction) => {
    await transaction.runStatement("UPDATE cards SET ivl = 10 + ord, due = 100 + ord, queue = 2");
    await transaction.runStatement("UPDATE cards SET did = ? WHERE ord = 1", [verbs]);
  });

it("saves a note with its cards, due after all others of the deck", async () => {
  await add(stock("basic"), ["first", "one"]);
  const id = await add(stock("reversed"), ["<b>Hi</b> ", "two"], ["b", "new tag"]);
  const [note] = await database.runSelect(
    "SELECT mid, mod, usn, tags, flds, sfld, csum FROM notes WHERE id = ?",
    [id],
  );
  expect(note).toEqual({
    mid: stock("reversed").id,
    mod: 1_700_000_000,
    usn: -1,
    tags: " b new_tag ",
    flds: `<b>Hi</b> ${fieldSeparator}two`,
    sfld: "Hi",
    csum: 2337,
  });
  expect(await cardsOf(id)).toMatchObject([
    { ord: 0, due: 2 },
    { ord: 1, due: 3 },
  ]);
});

it.each<[string, AnkiNotetype, string[], number[]]>([
  ["blanks", stock("cloze"), ["{{c1,3::a}} {{c2::b}}", ""], [0, 1, 2]],
  ["a text without blanks", stock("cloze"), ["a", ""], [0]],
  ["a second side that is wanted", stock("optionalReversed"), ["a", "b", "y"], [0, 1]],
  ["a second side that is not", stock("optionalReversed"), ["a", "b", " "], [0]],
  ["a second side that is empty", stock("reversed"), ["a", "<br>"], [0]],
  ["a formula that looks like a blank", stock("reversed"), ["\\vec{{c1::m}}", "b"], [0, 1]],
])("creates the right cards for %s", async (_, notetype, fields, ords) => {
  expect((await cardsOf(await add(notetype, fields))).map((card) => card.ord)).toEqual(ords);
});

it.each<[string, AnkiNotetype, string[]]>([
  ["basic", stock("basic"), ["aller", "to go"]],
  ["reversed", stock("reversed"), ["aller", "to go"]],
  ["optional reversed", stock("optionalReversed"), ["aller", "to go", "yes"]],
  ["blanks", stock("cloze"), ["aller {{c2::a}} {{c5::b}}", ""]],
  ["choice", stock("choice"), ["aller", "A. x<br>B. y", "B", ""]],
  ["imported, basic", imported(41, StockKind.basic), ["aller", "b", "c", "d", "e", "f"]],
  [
    "imported, blanks",
    imported(42, StockKind.cloze, { type: 1 }),
    ["aller {{c2::a}}", "b", "c", "d", "e", "f"],
  ],
  ["more texts than fields", stock("basic"), ["aller", "b", "c"]],
])("keeps the cards when a typo is corrected: %s", async (_, notetype, fields) => {
  const id = await add(notetype, fields);
  await study();
  const before = await cardsOf(id);
  const edited = fields.with(0, fields[0]!.replace("aller", "allez"));
  expect(await edit(id, notetype, edited)).toMatchObject({ ok: true });
  expect(await cardsOf(id)).toEqual(before);
  const [note] = await database.runSelect("SELECT mid, flds FROM notes WHERE id = ?", [id]);
  expect(note).toEqual({ mid: notetype.id, flds: edited.join(fieldSeparator) });
});

const blanks = stock("cloze");
it.each<[string, string, string, [ord: number, ivl: number][]]>([
  [
    "a new one in front",
    "{{c1::Paris}} {{c2::Rome}}",
    "{{c3::x}} {{c1::Paris}} {{c2::Rome}}",
    [
      [0, 10],
      [1, 11],
      [2, 0],
    ],
  ],
  ["one taken away", "{{c1::Paris}} {{c2::Rome}}", "Paris {{c2::Rome}}", [[1, 11]]],
  ["two made one", "{{c1::a}} {{c2::b}}", "{{c1::a b}}", [[0, 10]]],
  ["half a word", "{{c1::unhappy}}", "un{{c1::happy}}", [[0, 10]]],
])("keeps the schedules of cloze cards: %s", async (_, before, after, cards) => {
  const id = await add(blanks, [before, ""]);
  await study();
  await edit(id, blanks, [after, ""]);
  expect((await cardsOf(id)).map((card) => [card.ord, card.ivl])).toEqual(cards);
});

it("does not restore a deleted card, and moves cards only if asked to", async () => {
  const id = await add(stock("reversed"), ["a", "b"]);
  await database.runInDatabaseTransaction((transaction) =>
    transaction.runStatement("DELETE FROM cards WHERE ord = 1"),
  );
  await edit(id, stock("reversed"), ["a", "c"]);
  expect(await cardsOf(id)).toMatchObject([{ ord: 0, did: defaultDeckId }]);
  await edit(id, stock("reversed"), ["a", "c"], verbs);
  expect(await cardsOf(id)).toMatchObject([{ ord: 0, did: verbs }]);
});

it("creates the cards of a note again if it is saved after all of them were deleted", async () => {
  const id = await add(stock("reversed"), ["a", "b"]);
  await database.runInDatabaseTransaction((transaction) => transaction.runStatement("DELETE FROM cards"));
  await edit(id, stock("reversed"), ["a", "b"], verbs);
  expect(await cardsOf(id)).toMatchObject([
    { ord: 0, did: verbs, ivl: 0 },
    { ord: 1, did: verbs, ivl: 0 },
  ]);
});

it("creates a card once its question has text, and keeps it if the text is deleted", async () => {
  const id = await add(stock("reversed"), ["a", ""]);
  await edit(id, stock("reversed"), ["a", "b"]);
  await study();
  const studied = await cardsOf(id);
  expect(studied.map(({ ord }) => ord)).toEqual([0, 1]);
  await edit(id, stock("reversed"), ["a", ""]);
  expect(await cardsOf(id)).toEqual(studied);
});

it("fails if the note or the deck has been deleted", async () => {
  const id = await add(stock("basic"), ["a", "b"]);
  expect(await edit(id, stock("basic"), ["a", "c"], 99 as DeckId)).toMatchObject({ ok: false });
  await database.runInDatabaseTransaction((transaction) => transaction.runStatement("DELETE FROM notes"));
  expect(await edit(id, stock("basic"), ["a", "c"])).toMatchObject({ ok: false, reason: "noteGone" });
});

it("puts texts into the right fields if these have moved since the note was opened", async () => {
  const fields = ["Word", "Meaning"].map((name, ord) => noteField({ name, ord, id: ord + 1 }));
  const before = imported(8, StockKind.none, { flds: fields });
  const id = await add(before, ["chien", "dog"]);
  const [word, meaning] = fields.map((field, origin) => ({ field, origin })) as [EditedField, EditedField];
  await changeCollection(database, async (transaction) => {
    const example = { field: noteField({ name: "Example", ord: 1, id: 3 }) };
    const renamed = { ...meaning, field: { ...meaning.field, name: "Translation" } };
    const list = [word, example, renamed];
    await AnkiNotetypeRepository.updateNotetype(transaction, { before, fields: list, now });
    await transaction.runStatement(
      "UPDATE notes SET flds = replace(flds, ?1 || ?1, ?1 || 'le chien' || ?1)",
      [fieldSeparator],
    );
  });
  await edit(id, before, ["chien", "the dog"]);
  await add(before, ["chat", "cat"]);
  const notes = await database.runSelect<{ flds: string }>("SELECT flds FROM notes ORDER BY id");
  expect(notes.map(({ flds }) => flds.split(fieldSeparator))).toEqual([
    ["chien", "le chien", "the dog"],
    ["chat", "", "cat"],
  ]);
});

it("keeps each text in its field if one was copied from a PDF with control characters", async () => {
  const id = await add(stock("basic"), ["Wa\x1fe", "waffle"]);
  await edit(id, stock("basic"), ["Wa\x1fes", "waffles"]);
  const notes = await database.runSelect<{ flds: string }>("SELECT flds FROM notes");
  expect(notes[0]!.flds.split(fieldSeparator)).toEqual(["Waes", "waffles"]);
});
