import { beforeEach, expect, it } from "vitest";
import { ankiCard } from "../AnkiCard";
import { fieldSeparator } from "../AnkiNote";
import type { AppDatabase, DatabaseTransaction } from "../engine/AppDatabase";
import { insertStatement } from "../engine/TableRow";
import type { CardId, DeckId, NoteId, NotetypeId } from "../ids";
import { stockNotetypeForKind } from "../setup/buildStockNotetypes";
import { openTestCollection } from "../setup/openTestCollection";
import { cardsTable, notesTable, revlogTable, templateBeautifyConfigsTable } from "../tables";
import { type AnkiNotetype, ankiNotetype, cardTemplate, noteField } from "./AnkiNotetype";
import { AnkiNotetypeRepository, type EditedField } from "./AnkiNotetypeRepository";
import { countEmptiedCards } from "./emptyQuestions";
import { countLostTexts } from "./remapNotes";

const { updateNotetype, saveTemplate, deleteTemplate, deleteNotetype, getNotetypeById } =
  AnkiNotetypeRepository;
const now = Date.parse("2026-03-09T08:00:00Z");
const id = 7 as NotetypeId;

const template = (ord: number, field: string) =>
  cardTemplate({ name: `Ask ${field}`, ord, qfmt: `{{${field}}}`, afmt: `{{#${field}}}{{A}}{{/${field}}}` });
const words = ankiNotetype({
  id,
  name: "Words",
  latexPre: "their own",
  flds: ["A", "B", "C"].map((name, ord) => noteField({ name, ord })),
  tmpls: [template(0, "A"), template(1, "B"), template(2, "C")],
});

let database: AppDatabase;
const write = <Result>(action: (transaction: DatabaseTransaction) => Promise<Result>) =>
  database.runInDatabaseTransaction(action);

/** A note with the texts a, b and c. Each template has a card, a review and a design. */
beforeEach(async () => {
  database = await openTestCollection();
  await write(async (transaction) => {
    await AnkiNotetypeRepository.addNotetype(transaction, words, { now });
    const statements = [
      insertStatement(notesTable, {
        ...{ id: 1, guid: "1", mid: id, mod: 5, usn: 0, tags: "", sfld: "a", csum: 97, flags: 0, data: "" },
        flds: ["a", "b", "c"].join(fieldSeparator),
      }),
      ...[0, 1, 2].flatMap((ord) => [
        insertStatement(
          cardsTable,
          ankiCard({ id: (10 + ord) as CardId, nid: 1 as NoteId, did: 1 as DeckId, ord, ivl: 30 + ord }),
        ),
        insertStatement(revlogTable, { id: 100 + ord, cid: 10 + ord, ease: 3, ivl: 1, lastIvl: 1 }),
        insertStatement(templateBeautifyConfigsTable, {
          ...{ ntid: id, ord, afmt: "", createdAt: 0, updatedAt: 0 },
          qfmt: `<b>{{${"ABC"[ord]}}}</b>`,
        }),
      ]),
    ];
    for (const { sql, params } of statements) await transaction.runStatement(sql, params);
  });
});

const rows = (sql: string) => database.runSelect<Record<string, unknown>>(sql);
const noteTexts = async () =>
  (await rows("SELECT flds FROM notes"))[0]?.flds?.toString().split(fieldSeparator);
const readStored = async () => (await getNotetypeById(database, id))!;

/** "C>X" renames the field C to X. "+D" is a new field. */
const fieldList = (...parts: string[]): EditedField[] =>
  parts.map((part) => {
    const [from = "", name = from] = part.split(">");
    if (from.startsWith("+")) return { field: noteField({ name: from.slice(1), ord: 0 }) };
    const origin = words.flds.findIndex((field) => field.name === from);
    return { field: { ...words.flds[origin]!, name }, origin, nameInTemplates: from };
  });
const edit = (...parts: string[]) =>
  write((transaction) => updateNotetype(transaction, { before: words, fields: fieldList(...parts), now }));

it.each<[what: string, fields: string[], texts: string[], question: string]>([
  ["a new order", ["C", "A", "B"], ["c", "a", "b"], "{{B}}"],
  ["a field that is gone", ["A", "C"], ["a", "c"], "{{B}}"],
  ["one gone and one added", ["A", "C", "+D"], ["a", "c", ""], "{{B}}"],
  ["names that changed places", ["A>B", "B>A", "C"], ["a", "b", "c"], "{{A}}"],
])("keeps each text in its field: %s", async (_, fields, texts, question) => {
  await edit(...fields);
  expect(await noteTexts()).toEqual(texts);
  const notetype = await readStored();
  expect(notetype.tmpls[1]?.qfmt).toBe(question);
  expect(notetype.flds.map((field) => field.ord)).toEqual(texts.map((_, ord) => ord));
  expect(notetype.latexPre).toBe("their own");
});

it("updates the sort text if the first field changes, and designs and prompts if a name changes", async () => {
  await write((transaction) =>
    transaction.runStatement(
      `INSERT INTO ai_prompts (id, target_id, name, prompt_template, created_at, updated_at)
       VALUES (1, 7, 'Why', 'Why {{ B }}?', 0, 0), (2, 0, 'How', 'How {{B}}?', 0, 0)`,
    ),
  );
  await edit("B>Bee", "A", "C");
  expect(await rows("SELECT prompt_template AS text FROM ai_prompts ORDER BY id")).toEqual([
    { text: "Why {{Bee}}?" },
    { text: "How {{B}}?" },
  ]);
  expect(await rows("SELECT sfld, csum, mod FROM notes")).toEqual([{ sfld: "b", csum: 98, mod: 5 }]);
  expect((await rows("SELECT qfmt FROM template_beautify_configs WHERE ord = 1"))[0]?.qfmt).toBe(
    "<b>{{Bee}}</b>",
  );
});

it("changes nothing if the fields were changed elsewhere, or the type was deleted", async () => {
  await edit("A", "B");
  await expect(edit("C", "B", "A")).rejects.toThrow("changed elsewhere");
  expect(await noteTexts()).toEqual(["a", "b"]);
  await write((transaction) => deleteNotetype(transaction, id));
  await expect(edit("A")).rejects.toThrow("no longer exists");
  expect(await rows("SELECT 1 FROM fields WHERE ntid = 7")).toEqual([]);
});

it("changes the notes in batches, and reports progress", async () => {
  await write((transaction) =>
    transaction.runStatements(
      `INSERT INTO notes SELECT id + ?1, guid || ?1, mid, mod, usn, tags, flds, sfld, csum, flags, data
       FROM notes WHERE id = 1`,
      Array.from({ length: 4999 }, (_, index) => [index + 1]),
    ),
  );
  expect(await countLostTexts(database, id, [0, 2])).toBe(5000);
  expect(await countLostTexts(database, id, [2, 1, 0])).toBe(0);
  const progress: number[] = [];
  const fields = fieldList("C", "B", "A");
  await write((transaction) =>
    updateNotetype(transaction, { before: words, fields, now }, (share) => progress.push(share)),
  );
  expect(progress).toEqual([0.4, 0.8, 1]);
  const texts = ["c", "b", "a"].join(fieldSeparator);
  expect(await rows(`SELECT count(*) AS count FROM notes WHERE flds = '${texts}'`)).toEqual([
    { count: 5000 },
  ]);
});

it("refuses to move the fields of a built-in note type", async () => {
  const before = stockNotetypeForKind(1);
  const fields = before.flds.map((field, origin) => ({ field, origin, nameInTemplates: field.name }));
  const store = (list: EditedField[]) =>
    write((transaction) => updateNotetype(transaction, { before, fields: list, now }));
  await expect(store(fields.toReversed())).rejects.toThrow("built-in");
  await store([...fields, { field: noteField({ name: "Hint", ord: 2 }) }]);
  expect((await getNotetypeById(database, before.id))?.flds).toHaveLength(3);
});

it("deletes a template's cards, and keeps all other schedules with their questions", async () => {
  await write((transaction) => deleteTemplate(transaction, { notetypeId: id, ord: 0, now }));
  expect((await readStored()).tmpls.map(({ name, ord }) => [name, ord])).toEqual([
    ["Ask B", 0],
    ["Ask C", 1],
  ]);
  expect(await rows("SELECT id, ord, ivl FROM cards")).toEqual([
    { id: 11, ord: 0, ivl: 31 },
    { id: 12, ord: 1, ivl: 32 },
  ]);
  expect(await rows("SELECT ord, qfmt FROM template_beautify_configs")).toEqual([
    { ord: 0, qfmt: "<b>{{B}}</b>" },
    { ord: 1, qfmt: "<b>{{C}}</b>" },
  ]);
});

it("refuses to delete the last template, and built-in ones", async () => {
  const remove = (notetypeId: NotetypeId) =>
    write((transaction) => deleteTemplate(transaction, { notetypeId, ord: 0, now }));
  await remove(id);
  await remove(id);
  await expect(remove(id)).rejects.toThrow("At least one template");
  await expect(remove(stockNotetypeForKind(5).id)).rejects.toThrow("Built-in");
});

it("replaces a template or adds it after the last one, and keeps the design", async () => {
  const parts = { notetypeId: id, name: "New", qfmt: "{{C}}!", afmt: " ", bqfmt: "", bafmt: "" };
  const save = (ord?: number, notetypeId = id) =>
    write((transaction) => saveTemplate(transaction, { ...parts, notetypeId, ord, now }));
  expect(await save(1)).toMatchObject({ ord: 1, afmt: "{{C}}!" });
  expect(await save()).toMatchObject({ ord: 3 });
  expect((await readStored()).tmpls.map(({ name }) => name)).toEqual(["Ask A", "New", "Ask C", "New"]);
  expect((await rows("SELECT qfmt FROM template_beautify_configs WHERE ord = 1"))[0]?.qfmt).toBe(
    "<b>{{B}}</b>",
  );
  await expect(save(undefined, stockNotetypeForKind(3).id)).rejects.toThrow("only have one");
  await expect(save(9)).rejects.toThrow("no longer exists");
});

it("creates the cards of a new template once, only for notes with a question", async () => {
  const parts = {
    notetypeId: id,
    name: "New",
    qfmt: "<h1>Say it</h1>{{text:C}}",
    afmt: "",
    bqfmt: "",
    bafmt: "",
  };
  await write(async (transaction) => {
    await saveTemplate(transaction, { ...parts, now });
    await transaction.runStatement(
      "INSERT INTO notes SELECT 2, '2', mid, mod, usn, tags, ?, sfld, csum, flags, data FROM notes",
      [["x", "y", "<br>"].join(fieldSeparator)],
    );
    await transaction.runStatement("UPDATE cards SET nid = 2 WHERE ord = 0");
  });
  const make = () =>
    write((transaction) => AnkiNotetypeRepository.makeCards(transaction, { notetypeId: id, ord: 3, now }));
  expect([await make(), await make()]).toEqual([1, 0]);
  expect(await rows("SELECT id, nid, did, queue, due FROM cards WHERE ord = 3")).toEqual([
    { id: now + 1, nid: 1, did: 1, queue: 0, due: 1 },
  ]);
});

it("counts the cards that would lose their question", async () => {
  const flds = words.flds.filter(({ name }) => name !== "B");
  const count = (tmpls = words.tmpls) => countEmptiedCards(database, words, { flds, tmpls, origins: [0, 2] });
  expect(await count()).toBe(1);
  expect(await count(words.tmpls.map((each) => ({ ...each, qfmt: "{{#B}}{{C}}{{/B}}" })))).toBe(3);
  expect(await count(words.tmpls.map((each) => ({ ...each, qfmt: "{{^B}}{{C}}{{/B}}" })))).toBe(0);
  // "Front" is an alias of the first field.
  expect(await count(words.tmpls.map((each) => ({ ...each, qfmt: "{{Front}}" })))).toBe(0);
});

it("can change to a cloze type, and keeps the cards that still have a question", async () => {
  const { tmpls } = stockNotetypeForKind(3) satisfies AnkiNotetype;
  const fields = fieldList("A>Text", "B>Back Extra").map((field) => ({
    ...field,
    nameInTemplates: field.field.name,
  }));
  const next = { before: words, changes: { type: 1 }, fields, templates: tmpls };
  await write((transaction) =>
    transaction.runStatement(
      `INSERT INTO ai_prompts (id, target_id, name, prompt_template, created_at, updated_at)
       VALUES (1, 7, 'Why', 'Why {{A}}?', 0, 0)`,
    ),
  );
  expect(await AnkiNotetypeRepository.countCardsWithoutTemplate(database, words, { type: 1, tmpls })).toBe(2);
  await write((transaction) => updateNotetype(transaction, { ...next, now }));
  expect(await rows("SELECT ord FROM cards")).toEqual([{ ord: 0 }]);
  expect((await readStored()).tmpls[0]?.qfmt).toBe("{{cloze:Text}}");
  expect(await rows("SELECT prompt_template AS text FROM ai_prompts")).toEqual([{ text: "Why {{Text}}?" }]);
  expect(await rows("SELECT 1 FROM template_beautify_configs")).toEqual([]);
});

it("deletes a note type with its notes, cards and designs", async () => {
  await write((transaction) => deleteNotetype(transaction, id));
  for (const table of ["notes", "cards", "template_beautify_configs"])
    expect(await rows(`SELECT * FROM ${table}`)).toEqual([]);
  expect(await readStored()).toBeUndefined();
  expect(await rows("SELECT * FROM revlog")).toHaveLength(3);
});
