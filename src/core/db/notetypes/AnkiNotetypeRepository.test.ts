import { expect, it } from "vitest";
import type { AppDatabase } from "../engine/AppDatabase";
import { jsonBlob } from "../engine/jsonBlob";
import type { NotetypeId } from "../ids";
import { buildStockNotetypes } from "../setup/buildStockNotetypes";
import { openTestCollection } from "../setup/openTestCollection";
import { ankiNotetype, cardTemplate, defaultFieldFormat, noteField, StockKind } from "./AnkiNotetype";
import { AnkiNotetypeRepository } from "./AnkiNotetypeRepository";

const { getAllNotetypes, getNotetypeById, addNotetype } = AnkiNotetypeRepository;
const now = Date.parse("2026-03-09T08:00:00Z");
const id = 7 as NotetypeId;

const verbs = ankiNotetype({
  id,
  name: "Verbs",
  mtimeSecs: 1_700_000_000,
  css: ".card { color: teal }",
  originalStockKind: StockKind.basic,
  tags: ["grammar"],
  flds: [
    noteField({ name: "Verb", ord: 0, id: 3, sticky: true }),
    noteField({ name: "Sound", ord: 1, formatConfig: { ...defaultFieldFormat, contentType: "audio" } }),
  ],
  tmpls: [cardTemplate({ name: "Say it", ord: 0, qfmt: "{{Verb}}", afmt: "{{Sound}}", browserFontSize: 14 })],
});

const save = (database: AppDatabase, notetype = verbs) =>
  database.runInDatabaseTransaction((transaction) => addNotetype(transaction, notetype, { now }));

const setConfig = (database: AppDatabase, table: string, config: Uint8Array) =>
  database.runInDatabaseTransaction((transaction) =>
    transaction.runStatement(`UPDATE ${table} SET config = ?`, [config]),
  );

it("reads a note type as it was saved", async () => {
  const database = await openTestCollection();
  await save(database);
  expect(await getNotetypeById(database, id)).toEqual(verbs);
  expect(await getNotetypeById(database, 8 as NotetypeId)).toBeUndefined();
});

it("refuses a name that is taken, and replaces an id that is taken", async () => {
  const database = await openTestCollection();
  await save(database);
  await expect(save(database, { ...verbs, name: "VERBS" })).rejects.toThrow("VERBS");
  const other = await save(database, { ...verbs, name: "Nouns", mtimeSecs: 0 });
  expect(other.id).toBe(8);
  expect(await getNotetypeById(database, other.id)).toMatchObject({ name: "Nouns", mtimeSecs: now / 1000 });
  expect(await getNotetypeById(database, id)).toEqual(verbs);
});

it("sorts note types by last change, then by id", async () => {
  const database = await openTestCollection();
  await save(database, { ...verbs, mtimeSecs: 4_000_000_000 });
  const stockIds = buildStockNotetypes().map((notetype) => notetype.id);
  expect((await getAllNotetypes(database)).map((notetype) => notetype.id)).toEqual([
    id,
    ...stockIds.sort((a, b) => b - a),
  ]);
});

it("leaves out a note type that cannot be read", async () => {
  const database = await openTestCollection();
  await save(database);
  await database.runInDatabaseTransaction((transaction) =>
    transaction.runStatement("UPDATE notetypes SET config = ? WHERE id = ?", [jsonBlob({ css: 5 }), id]),
  );
  expect(await getNotetypeById(database, id)).toBeUndefined();
  expect(await getAllNotetypes(database)).toHaveLength(8);
});

it("fills in missing settings", async () => {
  const database = await openTestCollection();
  await save(database);
  await setConfig(database, "fields", jsonBlob({ plainText: true }));
  await setConfig(database, "templates", new Uint8Array());
  const notetype = await getNotetypeById(database, id);
  expect(notetype?.flds[0]?.formatConfig.contentType).toBe("plainText");
  expect(notetype?.tmpls[0]).toMatchObject({ name: "Say it", qfmt: "", originalStockKind: StockKind.basic });
  await setConfig(database, "fields", jsonBlob({ format: { contentType: "hologram" } }));
  expect((await getNotetypeById(database, id))?.flds[0]?.formatConfig).toEqual(defaultFieldFormat);
});
