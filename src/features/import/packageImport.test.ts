import { BlobWriter, TextReader, ZipWriter } from "@zip.js/zip.js";
import { beforeEach, describe, expect, it, vi } from "vitest";
import type { AnkiCard } from "../../core/db/AnkiCard";
import { deleteItems, setTags } from "../../core/db/batchOperations";
import { deckConfig } from "../../core/db/DeckConfig";
import { DeckRepository } from "../../core/db/DeckRepository";
import type { AppDatabase } from "../../core/db/engine/AppDatabase";
import { Refusal } from "../../core/db/engine/DatabaseError";
import {
  type CardId,
  type DeckId,
  defaultDeckConfigId,
  type NoteId,
  type NotetypeId,
} from "../../core/db/ids";
import { readStoredNote, saveEditedNote } from "../../core/db/notes/noteWrites";
import { newPartId, noteField, StockKind } from "../../core/db/notetypes/AnkiNotetype";
import { AnkiNotetypeRepository } from "../../core/db/notetypes/AnkiNotetypeRepository";
import { stockNotetypeForKind } from "../../core/db/setup/buildStockNotetypes";
import { openTestCollection } from "../../core/db/setup/openTestCollection";
import type { Text } from "../../core/text/Text";
import { memoryMediaStore } from "../../platform/MediaStore";
import { editNotetypeForm, notetypeEdit, withCopyOf } from "../notetypes/page/notetypeForm";
import { daysUntilDue } from "../schedule/due";
import { Rating } from "../schedule/Rating";
import { reviewJobs, submitReview } from "../schedule/submitReview";
import { importJobs } from "./importJobs";
import {
  buildPackage,
  type PackageParts,
  type PartsNote,
  type PartsNotetype,
  protobuf,
  testDeckId,
  wordNotetype,
  zstdFrame,
} from "./read/buildPackage";
import type { ImportPlatform } from "./read/openPackage";
import { PackageArchive } from "./read/PackageArchive";
import { openInMemory } from "./read/packageDatabase";
import { analysePackage, importPackage, type MergePolicy } from "./read/packageImport";
import { texts as readTexts } from "./read/texts";
import { writeVPackContainer } from "./read/vpackContainer";
import { texts } from "./texts";

/** A zstd bomb: every four bytes unpack to 128 kB of zeros. */
const zstdBomb = new Uint8Array([
  ...[0x28, 0xb5, 0x2f, 0xfd, 0, 0x60],
  ...Array.from({ length: 1000 }, () => [2, 0, 16, 0]).flat(),
  ...[1, 0, 0],
]);

// Damaged packages log warnings.
beforeEach(() => void vi.spyOn(console, "warn").mockImplementation(() => {}));

async function openCollection(platform: Partial<ImportPlatform> = {}) {
  const media = memoryMediaStore();
  const jobs = importJobs({
    media,
    openDatabase: openInMemory,
    freeSpace: async () => Number.POSITIVE_INFINITY,
    now: Date.now,
    ...platform,
  });
  return { database: await openTestCollection({ ...jobs, ...reviewJobs }), media };
}

async function importFile(database: AppDatabase, file: File, policy: MergePolicy = "never") {
  const { packageId, ...analysis } = await database.runJob(analysePackage, { file });
  return { analysis, summary: await database.runJob(importPackage, { packageId, policy }) };
}

const importParts = async (database: AppDatabase, parts: PackageParts, policy?: MergePolicy) =>
  importFile(database, await buildPackage(parts), policy);

const spanish: PackageParts = {
  decks: { 1500: "Languages::Spanish" },
  notes: [
    {
      id: 11,
      guid: "casa",
      fields: ['<img src="casa.jpg">casa', "house"],
      tags: " noun  home ",
      cards: [{ did: 1500 }],
    },
    {
      id: 12,
      guid: "perro",
      fields: ["perro[sound:perro.mp3]", "dog"],
      tags: "noun",
      // In a filtered deck, which is not part of the package.
      cards: [{ did: 9, odid: 1500 }],
    },
  ],
  media: { "casa.jpg": "picture of a house", "perro.mp3": "woof" },
};

it.each(["older", "newer"] as const)(
  "imports decks, note types, cards and media from the %s layout",
  async (layout) => {
    const { database, media } = await openCollection();
    const { analysis, summary } = await importParts(database, { ...spanish, layout });
    expect(analysis).toEqual({
      deckNames: ["Languages::Spanish"],
      cardCount: 2,
      tagCount: 2,
      duplicateCount: 0,
    });
    expect(summary).toMatchObject({
      cardCount: 2,
      duplicateCount: 0,
      missingMedia: [],
    });
    expect(
      await database.runSelect(
        `SELECT notes.flds, notes.tags, decks.name AS deck, notetypes.name AS notetype
       FROM cards JOIN notes ON notes.id = nid JOIN decks ON decks.id = did JOIN notetypes ON notetypes.id = mid`,
      ),
    ).toEqual([
      {
        flds: '<img src="casa.jpg">casa\x1fhouse',
        tags: " noun  home ",
        deck: "Languages::Spanish",
        notetype: "Languages Words",
      },
      {
        flds: "perro[sound:perro.mp3]\x1fdog",
        tags: "noun",
        deck: "Languages::Spanish",
        notetype: "Languages Words",
      },
    ]);
    expect(await (await media.read("casa.jpg"))?.text()).toBe("picture of a house");
    expect(await database.runSelect("SELECT fname, size FROM media ORDER BY fname")).toEqual([
      { fname: "casa.jpg", size: 18 },
      { fname: "perro.mp3", size: 4 },
    ]);
    expect(await database.runSelect("SELECT name FROM decks ORDER BY name")).toEqual([
      { name: "Default" },
      { name: "Languages" },
      { name: "Languages::Spanish" },
    ]);
  },
);

/** Returns a line for each note: guid, fields, and the interval of each card. */
async function notesOf(database: AppDatabase): Promise<string[]> {
  const rows = await database.runSelect<{ line: string }>(
    `SELECT guid || ' ' || replace(flds, char(31), ' ') || ' ' ||
       (SELECT group_concat(ord || ':' || ivl, ' ') FROM cards WHERE nid = notes.id) AS line
     FROM notes ORDER BY guid, notes.id`,
  );
  return rows.map(({ line }) => line);
}

describe("the collection after an import of", () => {
  const picture = { "p.jpg": "another picture" };
  const studied = { type: 2, queue: 2, due: 100, ivl: 30, reps: 5 };
  const collection: PackageParts = {
    notes: [{ id: 1, guid: "casa", mod: 200, fields: ["p.jpg", "house"], cards: [{ id: 10, ...studied }] }],
    media: { "p.jpg": "a picture" },
  };
  const casa = "casa p.jpg house 0:30";

  it.each<{ what: string; notes: PartsNote[] } & Record<MergePolicy, string[]>>([
    {
      what: "a new note",
      notes: [{ id: 2, guid: "perro", fields: ["p.jpg", "dog"] }],
      never: [casa, "perro p_1.jpg dog 0:0"],
      ifNewer: [casa, "perro p_1.jpg dog 0:0"],
      always: [casa, "perro p_1.jpg dog 0:0"],
      keepBoth: [casa, "perro p_1.jpg dog 0:0"],
    },
    {
      what: "an older version of a note",
      notes: [{ id: 1, guid: "casa", mod: 100, fields: ["p.jpg", "hut"], cards: [{ id: 10 }] }],
      never: [casa],
      ifNewer: [casa],
      always: ["casa p_1.jpg hut 0:30"],
      keepBoth: [casa, "casa_1 p_1.jpg hut 0:0"],
    },
    {
      what: "an unchanged note, with one more card",
      notes: [{ id: 1, guid: "casa", mod: 200, fields: ["p.jpg", "house"], cards: [{ id: 20 }, { id: 21 }] }],
      never: ["casa p.jpg house 0:30 1:0"],
      ifNewer: ["casa p.jpg house 0:30 1:0"],
      always: ["casa p_1.jpg house 0:30 1:0"],
      keepBoth: [casa, "casa_1 p_1.jpg house 0:0 1:0"],
    },
    {
      what: "a newer version of a note, with one more card",
      notes: [{ id: 1, guid: "casa", mod: 300, fields: ["p.jpg", "home"], cards: [{ id: 20 }, { id: 21 }] }],
      never: [casa],
      ifNewer: ["casa p_1.jpg home 0:30 1:0"],
      always: ["casa p_1.jpg home 0:30 1:0"],
      keepBoth: [casa, "casa_1 p_1.jpg home 0:0 1:0"],
    },
    {
      what: "a note that was studied more elsewhere",
      notes: [
        {
          id: 7,
          guid: "casa",
          mod: 300,
          fields: ["p.jpg", "home"],
          cards: [{ ...studied, ivl: 80, reps: 6 }],
        },
      ],
      never: [casa],
      ifNewer: ["casa p_1.jpg home 0:80"],
      always: ["casa p_1.jpg home 0:80"],
      keepBoth: [casa, "casa_1 p_1.jpg home 0:80"],
    },
    {
      what: "another note whose note and card ids are taken",
      notes: [{ id: 1, guid: "gato", fields: ["p.jpg", "cat"], cards: [{ id: 10 }] }],
      never: [casa, "gato p_1.jpg cat 0:0"],
      ifNewer: [casa, "gato p_1.jpg cat 0:0"],
      always: [casa, "gato p_1.jpg cat 0:0"],
      keepBoth: [casa, "gato p_1.jpg cat 0:0"],
    },
    {
      what: "two notes of one guid",
      notes: [
        { id: 5, guid: "sol", mod: 100, fields: ["p.jpg", "sun"] },
        { id: 6, guid: "sol", mod: 200, fields: ["p.jpg", "the sun"] },
      ],
      never: [casa, "sol p_1.jpg sun 0:0"],
      ifNewer: [casa, "sol p_1.jpg the sun 0:0"],
      always: [casa, "sol p_1.jpg the sun 0:0"],
      keepBoth: [casa, "sol p_1.jpg sun 0:0", "sol_1 p_1.jpg the sun 0:0"],
    },
    {
      what: "a newer version of a note, and then an older one",
      notes: [
        { id: 5, guid: "casa", mod: 400, fields: ["p.jpg", "home"] },
        { id: 6, guid: "casa", mod: 300, fields: ["p.jpg", "hut"] },
      ],
      never: [casa],
      ifNewer: ["casa p_1.jpg home 0:30"],
      always: ["casa p_1.jpg hut 0:30"],
      keepBoth: [casa, "casa_1 p_1.jpg home 0:0", "casa_2 p_1.jpg hut 0:0"],
    },
  ])("$what", async ({ notes, what: _what, ...outcomes }) => {
    for (const [policy, expected] of Object.entries(outcomes)) {
      const { database, media } = await openCollection();
      await importParts(database, collection);
      await importParts(database, { notes, media: picture }, policy as MergePolicy);
      expect(await notesOf(database), policy).toEqual(expected);
      expect(await (await media.read("p.jpg"))?.text()).toBe("a picture");
      expect(await (await media.read("p_1.jpg"))?.text()).toBe("another picture");
    }
  });

  it("the same package again is unchanged", async () => {
    const { database, media } = await openCollection({ now: () => 1_700_000_000_000 });
    const tables = ["notes", "cards", "decks", "notetypes", "fields", "templates", "media"];
    const everything = () => Promise.all(tables.map((table) => database.runSelect(`SELECT * FROM ${table}`)));
    await importParts(database, collection);
    await importParts(database, { ...spanish, media: { ...spanish.media, ...picture } });
    const before = await everything();
    const { analysis, summary } = await importParts(database, {
      ...spanish,
      media: { ...spanish.media, ...picture },
    });
    expect(analysis.duplicateCount).toBe(2);
    expect(summary).toMatchObject({ cardCount: 0, duplicateCount: 2 });
    expect(await everything()).toEqual(before);
    expect(await media.names()).toEqual(["p.jpg", "casa.jpg", "perro.mp3", "p_1.jpg"]);
  });
});

it("counts all cards of notes that have several", async () => {
  const { database } = await openCollection();
  const version = (...cards: object[]) =>
    importParts(database, { notes: [{ id: 1, guid: "casa", fields: ["la casa", "house"], cards }] });
  await version({}, {});
  const { analysis, summary } = await version({}, {}, {});
  expect(analysis).toMatchObject({ cardCount: 3, duplicateCount: 3 });
  expect(summary).toMatchObject({ cardCount: 1, duplicateCount: 2 });
});

it("reuses a file that a killed import has left behind", async () => {
  const { database, media } = await openCollection();
  await media.write("casa.jpg", new Blob(["picture of a house"]));
  await media.write("perro.mp3", new Blob(["meow"]));
  // References in templates and styles are updated, too.
  const css = '.card { background: url("casa.jpg"), url("perro.mp3") }';
  await importParts(database, { ...spanish, notetypes: [{ ...wordNotetype, css }] });
  expect(await media.names()).toEqual(["casa.jpg", "perro.mp3", "perro_1.mp3"]);
  expect(
    await database.runSelect(
      "SELECT DISTINCT CAST(config AS TEXT) ->> 'css' AS css FROM notes JOIN notetypes ON notetypes.id = mid",
    ),
  ).toEqual([{ css: css.replace("perro", "perro_1") }]);
});

it("reads the newer one of two databases: the other one only asks to update the program", async () => {
  const { database } = await openCollection();
  const later = await PackageArchive.open(await buildPackage(spanish));
  const members = { "collection.anki21": await later.read("collection.anki2") };
  const { summary } = await importParts(database, {
    notes: [{ id: 1, guid: "stub", fields: ["Please update"] }],
    members,
  });
  expect(summary.cardCount).toBe(2);
  expect(await database.runSelect("SELECT guid FROM notes ORDER BY guid")).toEqual([
    { guid: "casa" },
    { guid: "perro" },
  ]);
});

it("lists the decks of a package without their subdecks", async () => {
  const { database } = await openCollection();
  const decks = { 5: "Spanish", 6: "Spanish::Verbs", 7: "Languages::French" };
  const { analysis } = await importParts(database, { ...spanish, decks });
  expect(analysis.deckNames).toEqual(["Spanish", "Languages::French"]);
});

it("returns the largest deck, and does not list empty ones", async () => {
  const { database } = await openCollection();
  const decks = { 5: "Empty", 6: "French", 7: "Spanish", 8: "Spanish::Verbs" };
  const notes = [6, 7, 8].map((did) => ({ id: did, guid: `${did}`, fields: ["a", "b"], cards: [{ did }] }));
  const { analysis, summary } = await importParts(database, { decks, notes });
  expect([analysis.deckNames, summary.deckId]).toEqual([["Spanish", "French"], 7]);
});

it("imports the app's own container, and keeps the kinds of its note types", async () => {
  const { database } = await openCollection();
  const notetypes = [{ ...wordNotetype, originalStockKind: StockKind.typeAnswer }];
  const apkg = new Uint8Array(await (await buildPackage({ ...spanish, notetypes })).arrayBuffer());
  const file = new File([writeVPackContainer({ apkg, name: "A1" })], "a1.vpack");
  const { analysis, summary } = await importFile(database, file);
  expect([analysis.deckNames, summary.cardCount]).toEqual([["A1"], 2]);
  expect(
    await database.runSelect(
      `SELECT DISTINCT CAST(config AS TEXT) ->> 'originalStockKind' AS kind FROM notes JOIN notetypes ON notetypes.id = mid`,
    ),
  ).toEqual([{ kind: StockKind.typeAnswer }]);
});

it("keeps the schedule of another program", async () => {
  const { database } = await openCollection();
  const now = Date.parse("2026-03-09T12:00:00");
  const created = Date.parse("2020-09-13T04:00:00") / 1000;
  const today = Math.floor((now / 1000 - created) / 86_400);
  const review = { type: 2, queue: 2, ivl: 100, factor: 2500, reps: 9 };
  await importParts(database, {
    created,
    notes: [
      {
        id: 1,
        guid: "a",
        fields: ["a", "b"],
        cards: [
          { ...review, due: today },
          { ...review, due: today + 40 },
        ],
      },
    ],
  });
  const cards = () => database.runSelect<AnkiCard>("SELECT * FROM cards ORDER BY ord");
  const [first, later] = await cards();
  expect(daysUntilDue(first!, now)).toBe(0);
  expect(daysUntilDue(later!, now)).toBe(40);

  const options = deckConfig({ id: defaultDeckConfigId });
  await submitReview(database, { cardId: first!.id, rating: Rating.good, answerMs: 3000, options, now });
  const [rated] = await cards();
  expect(rated!.ivl).toBeGreaterThan(150);
  expect(rated!.ivl).toBeLessThan(400);
});

it("imports a market deck under its market name, and with new cards", async () => {
  const { database } = await openCollection();
  const studied = {
    type: 2,
    queue: 2,
    ivl: 100,
    factor: 1300,
    reps: 9,
    lapses: 2,
    due: 400,
    data: '{"s":9}',
  };
  const file = await buildPackage({
    decks: { 1500: "Languages::French" },
    notes: [
      { id: 1, guid: "a", fields: ["a", "b"], cards: [{ ...studied, did: 1500 }] },
      { id: 2, guid: "b", fields: ["c", "d"], cards: [{ due: 7, did: 1500 }] },
    ],
  });
  const { packageId } = await database.runJob(analysePackage, { file, marketName: "French for the road" });
  const { deckId } = await database.runJob(importPackage, { packageId, policy: "ifNewer" });
  expect(await database.runSelect("SELECT name FROM decks WHERE id = ?", [deckId!])).toEqual([
    { name: "French for the road" },
  ]);
  const unseen = { type: 0, queue: 0, ivl: 0, reps: 0, lapses: 0, data: "" };
  expect(await database.runSelect("SELECT * FROM cards ORDER BY id")).toMatchObject([
    { ...unseen, due: 0 },
    { ...unseen, due: 7 },
  ]);
  expect(await database.runSelect("SELECT id FROM decks")).toHaveLength(2);
});

it("puts several decks of a market package into one deck", async () => {
  const { database } = await openCollection();
  const notes = [1, 7, 8].map((did) => ({ id: did, guid: `${did}`, fields: ["a", "b"], cards: [{ did }] }));
  const file = await buildPackage({ decks: { 1: "Default", 7: "Words", 8: "Grammar" }, notes });
  const { packageId } = await database.runJob(analysePackage, { file, marketName: "French" });
  const { deckId } = await database.runJob(importPackage, { packageId, policy: "ifNewer", marketDeckId: 12 });
  const decks = await database.runSelect<{ id: number; name: string }>(
    "SELECT id, name FROM decks ORDER BY name",
  );
  expect(decks.map(({ name }) => name)).toEqual([
    "Default",
    "French",
    "French::Default",
    "French::Grammar",
    "French::Words",
  ]);
  expect(deckId).toBe(decks[1]!.id);
  expect(await database.runSelect("SELECT * FROM deck_market_link")).toEqual([
    { deck_id: deckId, market_deck_id: 12 },
  ]);
});

describe("a note type of the package", () => {
  const fieldsOf = (database: AppDatabase) =>
    database.runSelect(
      `SELECT notes.guid, (SELECT group_concat(name) FROM fields WHERE ntid = mid) AS fields,
         (SELECT CAST(config AS TEXT) ->> 'qfmt' FROM templates WHERE ntid = mid) AS question
       FROM notes ORDER BY guid`,
    );
  const first: PackageParts = { notes: [{ id: 1, guid: "a", fields: ["uno", "one"] }] };
  const second = (change: Partial<PartsNotetype>): PackageParts => ({
    notetypes: [{ ...wordNotetype, ...change }],
    notes: [{ id: 2, guid: "b", fields: ["dos", "two", "2"] }],
  });

  it("gets a new id if its own is taken by one with other fields", async () => {
    const { database } = await openCollection();
    await importParts(database, first);
    const changed = second({ mod: 900, fields: ["Meaning", "Word", "Number"] });
    for (const _time of [1, 2]) {
      await importParts(database, changed);
      expect(await fieldsOf(database)).toEqual([
        { guid: "a", fields: "Word,Meaning", question: "{{Word}}" },
        { guid: "b", fields: "Meaning,Word,Number", question: "{{Word}}" },
      ]);
    }
    expect(await database.runSelect("SELECT count(*) AS count FROM notetypes")).toEqual([{ count: 10 }]);
  });

  it("is recognized under another id", async () => {
    const { database } = await openCollection();
    await importParts(database, first);
    await importParts(database, second({ id: 77 }));
    expect(await database.runSelect("SELECT DISTINCT mid FROM notes")).toHaveLength(1);
  });

  it("is recognized if the learner has renamed and changed it", async () => {
    const { database } = await openCollection();
    await importParts(database, first);
    await database.runInDatabaseTransaction((transaction) =>
      transaction.runStatement(
        `UPDATE notetypes SET name = 'Numbers', mtime_secs = 900,
           config = CAST(json_set(CAST(config AS TEXT), '$.css', 'b { color: red }') AS BLOB) WHERE id = ?`,
        [wordNotetype.id],
      ),
    );
    const notetypes = () => database.runSelect("SELECT * FROM notetypes");
    const before = await notetypes();
    await importParts(database, first, "always");
    expect(await notetypes()).toEqual(before);
  });

  it("gets one new id for all its versions if its own is that of a built-in one", async () => {
    const { database } = await openCollection();
    const { id } = stockNotetypeForKind(StockKind.basic);
    const templates = [["{{Front}}", "{{Back}}"]] as const;
    for (const mod of [100, 200, 300])
      await importParts(database, {
        notetypes: [{ id, name: "Basic", mod, css: `${mod}`, fields: ["Front", "Back"], templates }],
        notes: [{ id: mod, guid: `${mod}`, mid: id, fields: ["uno", "one"] }],
      });
    expect(await database.runSelect("SELECT DISTINCT mid FROM notes")).toHaveLength(1);
  });

  it("stays the built-in one for a deck whose notes have it, also if the package has a style", async () => {
    const { database } = await openCollection();
    const { id, tmpls } = stockNotetypeForKind(StockKind.basic);
    const templates = tmpls.map(({ qfmt, afmt }) => [qfmt, afmt] as const);
    for (const [mod, css] of [
      [100, ""],
      [200, "b {}"],
    ] as const)
      await importParts(
        database,
        {
          notetypes: [{ id: 700, name: "Basic", mod, css, fields: ["Front", "Back"], templates }],
          notes: ["a", "b"].map((guid, index) => ({
            id: index + 1,
            guid,
            mid: 700,
            mod: guid === "a" ? mod : 100,
            fields: [guid, css],
          })),
        },
        "ifNewer",
      );
    expect(await database.runSelect("SELECT mid, flds FROM notes")).toEqual([
      { mid: id, flds: "a\x1fb {}" },
      { mid: id, flds: "b\x1f" },
    ]);
    expect(
      await database.runSelect("SELECT 1 FROM notetypes WHERE CAST(config AS TEXT) ->> 'css' <> ''"),
    ).toEqual([]);
  });

  it("is updated by a newer package that has some of its notes, but another id", async () => {
    const { database } = await openCollection();
    const deck = (id: number, css: string, mod: number, notes = ["a", "b"]): PackageParts => ({
      notetypes: [
        { id, name: "Basic", mod, css, fields: ["Front", "Back"], templates: [["{{Front}}", "{{Back}}"]] },
      ],
      notes: notes.map((guid, index) => ({ id: id + index, guid, mid: id, mod, fields: [guid, css] })),
    });
    await importParts(database, deck(700, "b {}", 100));
    await importParts(database, deck(800, "i {}", 200, ["b"]), "ifNewer");
    expect(await database.runSelect("SELECT DISTINCT mid FROM notes")).toEqual([{ mid: 700 }]);
    expect(
      await database.runSelect("SELECT CAST(config AS TEXT) ->> 'css' AS css FROM notetypes WHERE id = 700"),
    ).toEqual([{ css: "i {}" }]);
  });

  it.each([
    [900, "<b>{{Word}}</b>"],
    [50, "{{Word}}"],
  ])("changed at %s, shows all its notes as %s", async (mod, question) => {
    const { database } = await openCollection();
    await importParts(database, first);
    await importParts(database, second({ mod, templates: [["<b>{{Word}}</b>", "{{Meaning}}"]] }));
    expect(await fieldsOf(database)).toMatchObject([{ question }, { question }]);
  });
});

it.each<[what: string, ids: number[], mods: number[], answer: string]>([
  ["different ids", [700, 701, 702, 703], [100, 100], "{{Back}}"],
  ["the same id", [700, 700, 700, 700], [100, 200], "{{Back}}"],
  ["the same id, the newer first", [700, 700, 700, 700], [200, 100], "{{Back}}"],
  [
    "a built-in one's templates",
    [700, 701, 702, 703],
    [100, 100],
    '{{FrontSide}}\n<hr id="answer">\n{{Back}}',
  ],
])("keeps note types apart that only differ in their style, with %s", async (_what, ids, mods, answer) => {
  const { database } = await openCollection();
  const looks = [".card { direction: rtl }", ".card { white-space: pre-line }"];
  for (const [index, id] of ids.entries())
    await importParts(database, {
      decks: { [testDeckId]: ["Poems", "Code"][index % 2]! },
      notetypes: [
        {
          id,
          name: "Basic",
          mod: mods[index % 2],
          css: looks[index % 2],
          fields: ["Front", "Back"],
          templates: [["{{Front}}", answer]],
        },
      ],
      notes: [{ id: 1 + index, guid: `${index}`, mid: id, fields: ["uno", "one"] }],
    });
  const shown = await database.runSelect(
    `SELECT CAST(config AS TEXT) ->> 'css' AS css, count(*) AS notes
     FROM notes JOIN notetypes ON notetypes.id = mid GROUP BY mid ORDER BY mid`,
  );
  expect(shown).toEqual(looks.map((css) => ({ css, notes: 2 })));
});

it("updates the style of a note type, also after its author has added a field", async () => {
  const { database } = await openCollection();
  const version = (mod: number, css: string, ...fields: string[]) =>
    importParts(database, {
      notetypes: [{ ...wordNotetype, mod, css, fields: ["Word", "Meaning", ...fields] }],
      notes: [{ id: mod, guid: `${mod}`, fields: ["uno", "one", ...fields] }],
    });
  await version(100, "one");
  await version(200, "two", "Example");
  await version(300, "three", "Example");
  await version(400, "four", "Example");
  expect(
    await database.runSelect(
      `SELECT CAST(config AS TEXT) ->> 'css' AS css, count(*) AS notes
       FROM notes JOIN notetypes ON notetypes.id = mid GROUP BY mid ORDER BY notes`,
    ),
  ).toEqual([
    { css: "one", notes: 1 },
    { css: "four", notes: 3 },
  ]);
});

it("keeps the style of a deck if that of another one, which has the same note type, is updated", async () => {
  const { database } = await openCollection();
  const templates = [["{{Front}}", "{{Back}}"]] as const;
  for (const [id, mod, css] of [
    [700, 100, "b {}"],
    [800, 100, "b {}"],
    [700, 200, ".card { direction: rtl }"],
  ] as const)
    await importParts(database, {
      decks: { [testDeckId]: `Deck ${id}` },
      notetypes: [{ id, name: "Basic", mod, css, fields: ["Front", "Back"], templates }],
      notes: [{ id, guid: `${id}`, mid: id, fields: ["uno", "one"] }],
    });
  expect(
    await database.runSelect(
      "SELECT CAST(config AS TEXT) ->> 'css' AS css FROM notes JOIN notetypes ON notetypes.id = mid WHERE guid = '800'",
    ),
  ).toEqual([{ css: "b {}" }]);
});

it("keeps the design of a template if an update separates the note types of two decks", async () => {
  const { database } = await openCollection();
  const version = (id: number, mod: number, css: string) =>
    importParts(database, {
      decks: { [testDeckId]: `Deck ${id}` },
      notetypes: [
        { id, name: "Basic", mod, css, fields: ["Front", "Back"], templates: [["{{Front}}", "{{Back}}"]] },
      ],
      notes: [{ id, guid: `${id}`, mid: id, fields: ["uno", "one"] }],
    });
  await version(700, 100, "b {}");
  await version(800, 100, "b {}");
  await database.runInDatabaseTransaction((transaction) =>
    transaction.runStatement(
      `INSERT INTO template_beautify_configs (ntid, ord, qfmt, afmt, created_at, updated_at)
       VALUES (700, 0, '<i>{{Front}}</i>', '{{Back}}', 1, 1)`,
    ),
  );
  await version(800, 200, "i {}");
  expect(
    await database.runSelect(
      `SELECT guid, mid, qfmt FROM notes JOIN template_beautify_configs ON ntid = mid ORDER BY guid`,
    ),
  ).toEqual([700, 800].map((mid) => ({ guid: `${mid}`, mid, qfmt: "<i>{{Front}}</i>" })));
});

it("fills a new field also in notes that are skipped, because the new templates may ask for it", async () => {
  const { database } = await openCollection();
  const version = (mod: number, fields: string[], texts: string[]) =>
    importParts(database, {
      notetypes: [{ ...wordNotetype, mod, fields }],
      notes: [{ id: 1, guid: "a", mod, fields: texts }],
    });
  await version(100, ["Word", "Meaning"], ["uno", "one"]);
  await version(200, ["Number", "Word", "Meaning"], ["1", "uno, una", "one"]);
  expect(await notesOf(database)).toEqual(["a 1 uno one 0:0"]);
});

it("updates the style of a deck, also if its author has deleted a note", async () => {
  const { database } = await openCollection();
  for (const [mod, guids] of [
    [100, ["a", "b"]],
    [200, ["a"]],
  ] as const)
    await importParts(database, {
      notetypes: [
        {
          id: 700,
          name: "Basic",
          mod,
          css: `${mod}`,
          fields: ["Front", "Back"],
          templates: [["{{Front}}", "{{Back}}"]],
        },
      ],
      notes: guids.map((guid, id) => ({ id: id + 1, guid, mid: 700, fields: ["uno", "one"] })),
    });
  expect(
    await database.runSelect("SELECT CAST(config AS TEXT) ->> 'css' AS css FROM notetypes WHERE id = 700"),
  ).toEqual([{ css: "200" }]);
});

it("updates the style of two decks, also if the second then looks like the first", async () => {
  const { database } = await openCollection();
  const templates = [["{{Front}}", "{{Back}}"]] as const;
  for (const [mod, css] of [
    [100, ["red", "blue"]],
    [200, ["green", "green"]],
  ] as const)
    for (const [index, id] of [700, 800].entries())
      await importParts(database, {
        notetypes: [{ id, name: "Basic", mod, css: css[index], fields: ["Front", "Back"], templates }],
        notes: [{ id, guid: `${id}`, mid: id, fields: ["uno", "one"] }],
      });
  expect(
    await database.runSelect(
      "SELECT CAST(config AS TEXT) ->> 'css' AS css FROM notes JOIN notetypes ON notetypes.id = mid",
    ),
  ).toEqual([{ css: "green" }, { css: "green" }]);
});

it("restores notes whose cards were deleted, with their author's texts if the notes were edited", async () => {
  const { database } = await openCollection();
  await importParts(database, spanish);
  await database.runInDatabaseTransaction(async (transaction) => {
    const cards = await transaction.runSelect<{ id: CardId }>("SELECT id FROM cards");
    await deleteItems(transaction, { cards: cards.map(({ id }) => id) });
    await transaction.runStatement(
      "UPDATE notes SET mod = mod + 1, usn = -1, data = flds, flds = replace(flds, 'house', 'horse')",
    );
  });
  const { analysis, summary } = await importParts(database, spanish);
  expect(analysis.duplicateCount).toBe(0);
  expect(summary).toMatchObject({ cardCount: 2, duplicateCount: 0 });
  expect(await database.runSelect("SELECT flds FROM notes")).toEqual([
    { flds: '<img src="casa.jpg">casa\x1fhouse' },
    { flds: "perro[sound:perro.mp3]\x1fdog" },
  ]);
  expect(await database.runSelect("SELECT id FROM cards")).toHaveLength(2);
});

it("adds no card twice to a restored note, also if the package has the note twice", async () => {
  const { database } = await openCollection();
  const twice = { notes: [1, 2].map((id) => ({ id, guid: "a", fields: ["uno", "one"] })) };
  await importParts(database, twice);
  await database.runInDatabaseTransaction((transaction) => transaction.runStatement("DELETE FROM cards"));
  await importParts(database, twice);
  expect(await database.runSelect("SELECT ord FROM cards")).toEqual([{ ord: 0 }]);
});

it.each<[string, { renames?: string; removes?: string; author?: Partial<PartsNotetype> }, string]>([
  ["", {}, "Word=uno, una Meaning=one Hint=like unique"],
  ["and the name of a field", { renames: "Word" }, "My Word=uno, una Meaning=one Hint=like unique"],
  ["also after deleting another field", { removes: "Meaning" }, "Word=uno, una Hint=like unique"],
  [
    "also if its author has added one",
    { author: { mod: 9_000_000_000, fields: ["Word", "Meaning", "Sound"] } },
    "Word=uno, una Meaning=one Hint=like unique Sound=sound",
  ],
])("keeps the learner's own tags and fields in an updated note %s", async (_also, changes, expected) => {
  const { database } = await openCollection();
  const version = (fields: string[], tags: string, notetype: Partial<PartsNotetype> = {}) => {
    const notes = [{ id: 1, guid: "a", fields, tags }];
    return importParts(database, { notetypes: [{ ...wordNotetype, ...notetype }], notes }, "always");
  };
  await version(["uno", "one"], " number ");
  await database.runInDatabaseTransaction(async (transaction) => {
    const notetypes = await AnkiNotetypeRepository.getAllNotetypes(transaction);
    const before = notetypes.find(({ name }) => name === "Spanish Words")!;
    const now = Date.now();
    const kept = before.flds.flatMap((field, origin) => {
      if (field.name === changes.removes) return [];
      const name = field.name === changes.renames ? `My ${field.name}` : field.name;
      return [{ field: { ...field, name }, origin }];
    });
    const fields = [...kept, { field: noteField({ name: "Hint", ord: 2, id: newPartId(now, 2) }) }];
    await AnkiNotetypeRepository.updateNotetype(transaction, { before, fields, now });
    await transaction.runStatement("UPDATE notes SET flds = flds || 'like unique', tags = ' number hard '");
  });
  await version(["uno, una", "one", "sound"], " number first ", changes.author);
  const [note] = await database.runSelect<{ flds: string; tags: string; names: string }>(
    "SELECT flds, tags, (SELECT json_group_array(name) FROM fields WHERE ntid = mid) AS names FROM notes",
  );
  const texts = note!.flds.split("\x1f");
  const names: string[] = JSON.parse(note!.names);
  expect(names.map((name, position) => `${name}=${texts[position]}`).join(" ")).toBe(expected);
  expect(note!.tags).toBe(" number hard first ");
  const notetypes = await database.runSelect("SELECT name FROM notetypes WHERE name = 'Spanish Words'");
  expect(notetypes).toHaveLength(1);
});

it("leaves a note with the fields that the learner has renamed since", async () => {
  const { database } = await openCollection();
  const update = (text: string) =>
    importParts(database, { notes: [{ id: 1, guid: "a", fields: [text, "one"] }] }, "always");
  await update("uno");
  await database.runInDatabaseTransaction(async (transaction) => {
    const notetypes = await AnkiNotetypeRepository.getAllNotetypes(transaction);
    const before = notetypes.find(({ name }) => name === "Spanish Words")!;
    const fields = before.flds.map((field, origin) => ({
      field: { ...field, name: `My ${field.name}` },
      origin,
    }));
    await AnkiNotetypeRepository.updateNotetype(transaction, { before, fields, now: Date.now() });
  });
  await update("uno, una");
  expect(
    await database.runSelect("SELECT name, flds FROM notes JOIN fields ON ntid = mid ORDER BY ord"),
  ).toEqual(["My Word", "My Meaning"].map((name) => ({ name, flds: "uno, una\x1fone" })));
});

it("brings a new style and name to both note types that earlier versions of the app made for a deck", async () => {
  const { database } = await openCollection();
  const notes = Array.from({ length: 501 }, (_, id) => ({
    id: id + 1,
    guid: `${id}`,
    fields: ["uno", "one"],
  }));
  const update = (mod: number, css: string, fields: string[]) =>
    importParts(database, {
      notetypes: [{ ...wordNotetype, mod, css, fields, templates: [["{{Word}}", `{{${fields[1]}}}`]] }],
      notes,
    });
  await update(100, "old", ["Word", "Meaning"]);
  await database.runInDatabaseTransaction(async (transaction) => {
    const now = Date.now();
    const id = wordNotetype.id as NotetypeId;
    const before = (await AnkiNotetypeRepository.getNotetypeById(transaction, id))!;
    const other = { ...before, id: 7 as NotetypeId, name: "Other", originalId: id };
    await AnkiNotetypeRepository.addNotetype(transaction, other, { now });
    await transaction.runStatement("UPDATE notes SET mid = 7 WHERE id = 501");
    const fields = before.flds.map((field, origin) => ({
      field: { ...field, name: `My ${field.name}` },
      origin,
    }));
    await AnkiNotetypeRepository.updateNotetype(transaction, { before, fields, now });
    await transaction.runStatement(
      "UPDATE notetypes SET config = CAST(json_remove(CAST(config AS TEXT), '$.imported') AS BLOB)",
    );
  });
  await update(101, "new", ["Word", "Translation"]);
  expect(
    await database.runSelect(
      `SELECT CAST(config AS TEXT) ->> 'css' AS css, count(*) AS notes,
         (SELECT group_concat(name) FROM fields WHERE ntid = mid) AS fields
       FROM notes JOIN notetypes ON notetypes.id = mid GROUP BY mid ORDER BY mid`,
    ),
  ).toEqual([
    { css: "new", notes: 1, fields: "Word,Translation" },
    { css: "new", notes: 500, fields: "My Word,My Meaning" },
  ]);
});

it("keeps each card with its question if the author has swapped the names of two fields", async () => {
  const { database } = await openCollection();
  const version = (mod: number, [word, meaning]: readonly [string, string]) =>
    importParts(database, {
      notetypes: [
        { ...wordNotetype, mod, fields: [word, meaning], templates: [[`{{${word}}}`, `{{${meaning}}}`]] },
      ],
      notes: [{ id: 1, guid: "a", fields: ["uno", "one"] }],
    });
  await version(100, ["Word", "Meaning"]);
  await version(200, ["Meaning", "Word"]);
  expect(
    await database.runSelect(
      `SELECT flds, group_concat(fields.name) AS names, CAST(templates.config AS TEXT) ->> 'qfmt' AS question
       FROM notes JOIN fields ON fields.ntid = mid JOIN templates ON templates.ntid = mid`,
    ),
  ).toEqual([{ flds: "uno\x1fone", names: "Meaning,Word", question: "{{Meaning}}" }]);
});

it("keeps a field that its author has renamed and rewritten, and templates that have swapped places", async () => {
  const { database } = await openCollection();
  const version = (mod: number, word: string, { ids = ["20", "40"], text = "uno" } = {}) => {
    const withIds = (table: string, key: string, ends: readonly string[]) =>
      ends.map(
        (end, ord) =>
          `UPDATE ${table} SET config = CAST(config || x'${key}8080808080808080${end}' AS BLOB) WHERE ord = ${ord};`,
      );
    return importParts(database, {
      layout: "newer",
      notetypes: [
        {
          ...wordNotetype,
          mod,
          fields: [word, "Meaning"],
          templates: ids.map((id) => [`${id} ${mod} {{${word}}}`, "{{Meaning}}"]),
        },
      ],
      notes: [{ id: 1, guid: "a", fields: [text, "one"] }],
      sql: [...withIds("fields", "48", ["20", "40"]), ...withIds("templates", "40", ids)].join("\n"),
    });
  };
  await version(100, "Word");
  await version(200, "Palabra", { ids: ["40", "20"], text: "una" });
  const notetype = await AnkiNotetypeRepository.getNotetypeById(database, wordNotetype.id as NotetypeId);
  expect(notetype!.flds.map(({ name }) => name)).toEqual(["Palabra", "Meaning"]);
  expect(notetype!.tmpls.map(({ qfmt }) => qfmt)).toEqual(["20 200 {{Palabra}}", "40 200 {{Palabra}}"]);
});

it.each([
  ["this version", ""],
  ["an earlier version, which did not store the author's texts", "UPDATE notes SET data = ''"],
])(
  "keeps what the learner has typed in %s into a field that its author had left empty",
  async (_, change) => {
    const { database } = await openCollection();
    const version = (mod: number, ...[word, example]: string[]) =>
      importParts(
        database,
        { notes: ["a", "b"].map((guid, id) => ({ id: id + 1, guid, mod, fields: [word!, example!] })) },
        "always",
      );
    const textsOf = () => database.runSelect("SELECT flds FROM notes ORDER BY id");
    await version(100, "uno", "");
    await database.runInDatabaseTransaction(async (transaction) => {
      const notetype = (await AnkiNotetypeRepository.getNotetypeById(
        transaction,
        wordNotetype.id as NotetypeId,
      ))!;
      const note = { id: 1 as NoteId, notetype, fields: ["uno", "remark"], tags: [] };
      const deckId = testDeckId as DeckId;
      await saveEditedNote(transaction, { ...note, deckId, movesCards: false, now: Date.now() });
      if (change) await transaction.runStatement(change);
    });
    await version(200, "una", "");
    await version(300, "unos", "");
    expect(await textsOf()).toEqual([{ flds: "unos\x1fremark" }, { flds: "unos\x1f" }]);
    await version(400, "uno", "example");
    expect(await textsOf()).toEqual([{ flds: "uno\x1fremark" }, { flds: "uno\x1fexample" }]);
  },
);

it.each(["list", "editor"])(
  "updates a note that the learner has only tagged, in the %s, also if its author has changed it before that",
  async (place) => {
    const { database } = await openCollection();
    const version = (mod: number, text: string) =>
      importParts(database, { notes: [{ id: 1, guid: "a", mod, fields: [text, "one"] }] }, "ifNewer");
    await version(100, "umo");
    const id = 1 as NoteId;
    await database.runInDatabaseTransaction(async (transaction) => {
      if (place === "list") return setTags(transaction, { notes: [id] }, { tags: ["hard"], isAddMode: true });
      const { notetype, fields } = (await readStoredNote(transaction, id))!;
      const note = { id, notetype: notetype!, fields, tags: ["hard"], deckId: testDeckId as DeckId };
      return saveEditedNote(transaction, { ...note, movesCards: false, now: Date.now() });
    });
    await version(200, "uno");
    expect(await database.runSelect("SELECT flds, tags FROM notes")).toEqual([
      { flds: "uno\x1fone", tags: " hard " },
    ]);
  },
);

describe("texts of an author that the learner has corrected", () => {
  const edit = (database: AppDatabase, ...fields: string[]) =>
    database.runInDatabaseTransaction(async (transaction) => {
      const notetypeId = wordNotetype.id as NotetypeId;
      const notetype = (await AnkiNotetypeRepository.getNotetypeById(transaction, notetypeId))!;
      const note = { id: 1 as NoteId, notetype, fields, tags: [] };
      const deckId = testDeckId as DeckId;
      await saveEditedNote(transaction, { ...note, deckId, movesCards: false, now: Date.now() });
    });
  const textsOf = async (database: AppDatabase) => {
    const [note] = await database.runSelect<{ flds: string }>("SELECT flds FROM notes WHERE guid = 'a'");
    return note!.flds.split("\x1f");
  };
  const version = (mod: number, fields: string[], notetype: Partial<PartsNotetype> = {}): PackageParts => ({
    notetypes: [{ ...wordNotetype, mod, ...notetype }],
    notes: [{ id: 1, guid: "a", mod, fields }],
    sql: "UPDATE notes SET usn = -1, data = '{}'",
  });

  it("stay, while the author's other changes arrive", async () => {
    const { database } = await openCollection();
    const update = async (...parts: Parameters<typeof version>) => {
      await importParts(database, version(...parts), "always");
      return textsOf(database);
    };
    await update(100, ["uno", "wun"]);
    await edit(database, "uno!", "wun");
    await edit(database, "uno!", "one (think of won)");
    expect(await update(100, ["uno", "wun"])).toEqual(["uno!", "one (think of won)"]);
    expect(await update(200, ["uno", "one"])).toEqual(["uno!", "one (think of won)"]);
    await edit(database, "uno", "one (think of won)");
    expect(await update(9_000_000_000, ["uno, una", "one"])).toEqual(["uno, una", "one (think of won)"]);
    await edit(database, "uno, una", "one");
    expect(await update(300, ["uno, una", "one, a"])).toEqual(["uno, una", "one, a"]);
  });

  it("stay in a new field, which arrived although the learner had skipped the note", async () => {
    const { database } = await openCollection();
    const newer = version(200, ["uno", "one", "un perro"], { fields: ["Word", "Meaning", "Example"] });
    await importParts(database, version(100, ["uno", "wun"]));
    await edit(database, "uno", "one");
    await importParts(database, newer, "never");
    expect(await textsOf(database)).toEqual(["uno", "one", "un perro"]);
    await edit(database, "uno", "one", "un gato");
    await importParts(database, newer, "always");
    expect(await textsOf(database)).toEqual(["uno", "one", "un gato"]);
  });

  it("leave no question or option with the answer of another one", async () => {
    const { database } = await openCollection();
    const choice = { fields: ["Question", "Options", "Answer"] };
    const update = (mod: number, ...fields: string[]) =>
      importParts(database, version(mod, fields, choice), "always");
    await update(100, "Dog?", "A. pero<br>B. perro", "B");
    const own = ["Dog?", "A. perro<br>B. pero", "A"];
    await edit(database, ...own);
    await update(200, "Dog?", "A. pero<br>B. perro", "B");
    expect(await textsOf(database)).toEqual(own);
    await update(300, "But?", "A. perro<br>B. para", "B");
    expect(await textsOf(database)).toEqual(own);
  });

  it("stay deleted, while those that only their author has deleted go", async () => {
    const { database } = await openCollection();
    const hints = { fields: ["Word", "Meaning", "Hint", "Example"] };
    await importParts(database, version(100, ["umo", "one", "won", "un perro"], hints));
    await edit(database, "umo", "one", "", "un perro");
    await importParts(database, version(200, ["uno", "one", "won", ""], hints), "always");
    expect(await textsOf(database)).toEqual(["uno", "one", "", ""]);
  });

  it("stay in a choice question whose options its author has corrected", async () => {
    const { database } = await openCollection();
    const choice = { fields: ["Question", "Options", "Answer", "Explanation", "Source"] };
    const update = (mod: number, options: string) =>
      importParts(database, version(mod, ["1?", options, "B", "Latin", "Book"], choice), "always");
    await update(100, "A. dos<br>B. umo");
    await edit(database, "One?", "A. dos<br>B. umo", "B", "Latin: unus", "Book, p. 12");
    await update(200, "A. dos<br>B. uno");
    const texts = ["One?", "A. dos<br>B. uno", "B", "Latin: unus", "Book, p. 12"];
    expect(await textsOf(database)).toEqual(texts);
  });

  it("keep the cards of their blanks", async () => {
    const { database } = await openCollection();
    const gaps = { type: 1, templates: [["{{cloze:Word}}", "{{Meaning}}"] as const] };
    const parts = (mod: number, meaning: string): PackageParts => {
      const { notes, notetypes } = version(mod, ["{{c1::uno}} {{c2::dos}}", meaning], gaps);
      return { notetypes, notes: [{ ...[...notes!][0]!, cards: [{ ord: 0 }, { ord: 1 }] }] };
    };
    const ords = () => database.runSelect("SELECT ord FROM cards WHERE queue = 0 ORDER BY ord");
    await importParts(database, parts(100, "numbers"));
    await edit(database, "{{c1::uno}} dos {{c3::tres}}", "numbers");
    expect(await ords()).toEqual([{ ord: 0 }, { ord: 2 }]);
    for (const policy of ["always", "never"] as const) {
      await importParts(database, parts(200, "Numbers"), policy);
      expect(await textsOf(database)).toEqual(["{{c1::uno}} dos {{c3::tres}}", "Numbers"]);
      expect(await ords()).toEqual([{ ord: 0 }, { ord: 2 }]);
    }
  });

  it("do not keep out a correction that another field had before, even if the learner has moved the fields", async () => {
    const { database } = await openCollection();
    const quiz = { fields: ["Question", "First", "Second", "Solution"] };
    await importParts(database, version(100, ["Capitol?", "Sydney", "Canberra", "Sydney"], quiz));
    await edit(database, "Capital?", "Sydney", "Canberra", "Sydney");
    const update = (mod: number, solution: string) =>
      importParts(database, version(mod, ["Capitol?", "Sydney", "Canberra", solution], quiz), "always");
    await update(200, "Canberra");
    expect(await textsOf(database)).toEqual(["Capital?", "Sydney", "Canberra", "Canberra"]);
    await database.runInDatabaseTransaction(async (transaction) => {
      const id = wordNotetype.id as NotetypeId;
      const before = (await AnkiNotetypeRepository.getNotetypeById(transaction, id))!;
      const fields = [3, 0, 1, 2].map((origin) => ({ field: before.flds[origin]!, origin }));
      await AnkiNotetypeRepository.updateNotetype(transaction, { before, fields, now: Date.now() });
    });
    await update(300, "Sydney");
    expect(await textsOf(database)).toEqual(["Sydney", "Capital?", "Sydney", "Canberra"]);
  });
});

describe("a note of another type", () => {
  const { id: basicId } = stockNotetypeForKind(StockKind.basic);
  const version = (mod: number, a: Partial<PartsNote>): PackageParts => ({
    notetypes: [
      { ...wordNotetype, mod },
      { ...wordNotetype, id: 800, name: "Gaps", type: 1, templates: [["{{cloze:Word}}", "{{Meaning}}"]] },
    ],
    notes: [
      { id: 1, guid: "a", mod, fields: ["uno", "one"], ...a },
      { id: 2, guid: "b", mod, fields: ["dos", "two"] },
      { id: 3, guid: "c", mod, mid: 800, fields: ["{{c1::tres}}", "three"] },
    ],
  });
  const noteA = (database: AppDatabase) =>
    database.runSelect("SELECT mid, flds FROM notes JOIN cards ON nid = notes.id WHERE guid = 'a'");

  it("keeps it if the learner has changed it", async () => {
    const { database } = await openCollection();
    await importParts(database, version(100, {}));
    await database.runInDatabaseTransaction((transaction) =>
      transaction.runStatement("UPDATE notes SET mid = ? WHERE guid = 'a'", [basicId]),
    );
    await importParts(database, version(200, {}), "always");
    expect(await noteA(database)).toEqual([{ mid: basicId, flds: "uno\x1fone" }]);
  });

  it("leaves it as it is if the learner has created it", async () => {
    const { database } = await openCollection();
    const parts = (css: string): PackageParts => ({
      notetypes: [{ ...wordNotetype, css }],
      notes: [{ id: 1, guid: "a", fields: ["uno", "one"] }],
    });
    await importParts(database, parts("red"));
    const now = Date.now();
    await database.runInDatabaseTransaction(async (transaction) => {
      const basic = (await AnkiNotetypeRepository.getNotetypeById(transaction, basicId))!;
      const flds = ["Word", "Meaning"].map((name, ord) => noteField({ name, ord, id: newPartId(now, ord) }));
      const own = { ...basic, name: "Own", originalStockKind: StockKind.none, preventDeletion: false, flds };
      const { id } = await AnkiNotetypeRepository.addNotetype(
        transaction,
        { ...own, id: 0 as NotetypeId },
        { now },
      );
      await transaction.runStatement("UPDATE notes SET mid = ?", [id]);
      await AnkiNotetypeRepository.deleteNotetype(transaction, wordNotetype.id as NotetypeId);
    });
    const typeOfA = async () => {
      const [{ mid } = { mid: 0 }] = await database.runSelect<{ mid: number }>("SELECT mid FROM notes");
      return AnkiNotetypeRepository.getNotetypeById(database, mid as NotetypeId);
    };
    const before = await typeOfA();
    await importParts(database, parts("blue"), "always");
    expect(await typeOfA()).toEqual(before);
  });

  it("keeps it with the learner's texts if they have chosen another one of the same package", async () => {
    const { database } = await openCollection();
    await importParts(database, version(100, {}));
    await database.runInDatabaseTransaction(async (transaction) => {
      const notetype = (await AnkiNotetypeRepository.getNotetypeById(transaction, 800 as NotetypeId))!;
      const note = { id: 1 as NoteId, notetype, fields: ["{{c1::uno}} dos", "one"], tags: [] };
      const deckId = testDeckId as DeckId;
      await saveEditedNote(transaction, { ...note, deckId, movesCards: false, now: Date.now() });
    });
    await importParts(database, version(100, {}), "always");
    expect(await noteA(database)).toEqual([{ mid: 800, flds: "{{c1::uno}} dos\x1fone" }]);
  });

  it("keeps it if the learner has typed into a field of their own, which the other one lacks", async () => {
    const { database } = await openCollection();
    await importParts(database, version(100, {}));
    await database.runInDatabaseTransaction(async (transaction) => {
      const id = wordNotetype.id as NotetypeId;
      const before = (await AnkiNotetypeRepository.getNotetypeById(transaction, id))!;
      const now = Date.now();
      const hint = { field: noteField({ name: "Hint", ord: 2, id: newPartId(now, 2) }) };
      const fields = [...before.flds.map((field, origin) => ({ field, origin })), hint];
      await AnkiNotetypeRepository.updateNotetype(transaction, { before, fields, now });
      await transaction.runStatement("UPDATE notes SET flds = flds || 'like unique' WHERE guid = 'a'");
    });
    await importParts(database, version(200, { mid: 800, fields: ["{{c1::uno}}", "one"] }), "always");
    expect(await noteA(database)).toEqual([{ mid: wordNotetype.id, flds: "uno\x1fone\x1flike unique" }]);
  });

  it("keeps it if it has a card of the learner's own template, which the other one lacks", async () => {
    const { database } = await openCollection();
    await importParts(database, version(100, {}));
    const notetypeId = wordNotetype.id as NotetypeId;
    const template = { name: "Own", qfmt: "{{Meaning}}?", afmt: "{{Word}}", bqfmt: "", bafmt: "" };
    await database.runInDatabaseTransaction((transaction) =>
      AnkiNotetypeRepository.saveTemplate(transaction, { ...template, notetypeId, now: Date.now() }),
    );
    await importParts(database, version(200, { mid: 800, fields: ["{{c1::uno}}", "one"] }), "always");
    expect(await noteA(database)).toEqual([{ mid: notetypeId, flds: "uno\x1fone" }]);
  });

  it("gets another one that is known if its author has given up the old one", async () => {
    const { database } = await openCollection();
    const phrases = { ...wordNotetype, id: 900, name: "Phrases", fields: ["Phrase", "Sense"] };
    const both = (mid: number, mod: number) => [
      { id: 1, guid: "a", mid, mod, fields: [`uno ${mod}`, "one"] },
      { id: 2, guid: "b", fields: ["dos", "two"] },
    ];
    await importParts(database, { notetypes: [wordNotetype, phrases], notes: both(900, 100) });
    await importParts(
      database,
      { notetypes: [wordNotetype], notes: both(wordNotetype.id as number, 200) },
      "always",
    );
    expect(await noteA(database)).toEqual([{ mid: wordNotetype.id, flds: "uno 200\x1fone" }]);
  });

  it("does not get the look of one of two new types if the learner skips it", async () => {
    const { database } = await openCollection();
    const parts = (...mids: number[]): PackageParts => ({
      notetypes: [...new Set(mids)].map((id) => ({
        ...wordNotetype,
        id,
        mod: id,
        css: `${id}`,
        name: `${id}`,
      })),
      notes: mids.map((mid, id) => ({ id: id + 1, guid: `${id}`, mid, fields: ["uno", "one"] })),
    });
    await importParts(database, parts(100, 100));
    await importParts(database, parts(200, 300));
    expect(
      await database.runSelect(
        "SELECT CAST(config AS TEXT) ->> 'css' AS css FROM notes JOIN notetypes ON notetypes.id = mid",
      ),
    ).toEqual([{ css: "100" }, { css: "100" }]);
  });

  it("does not keep the others from their author's new look if their types have new ids", async () => {
    const { database } = await openCollection();
    const version = (mod: number, css: string): PackageParts => ({
      notetypes: [1, 2].map((id) => ({ ...wordNotetype, id: mod + id, name: `${id}`, mod, css })),
      notes: [1, 1, 1, 2].map((type, id) => ({
        ...{ id: id + 1, guid: `${id}`, mid: mod + type },
        fields: ["uno", "one"],
      })),
    });
    await importParts(database, version(100, "old"));
    await database.runInDatabaseTransaction((transaction) =>
      transaction.runStatement("UPDATE notes SET mid = 101 WHERE guid = '3'"),
    );
    await importParts(database, version(200, "new"));
    expect(
      await database.runSelect(
        `SELECT mid, CAST(config AS TEXT) ->> 'css' AS css, count(*) AS count
         FROM notes JOIN notetypes ON notetypes.id = mid GROUP BY mid`,
      ),
    ).toEqual([{ mid: 101, css: "new", count: 4 }]);
  });

  it("is not merged with another one that was stored with its id", async () => {
    const { database } = await openCollection();
    const type = (id: number, ...fields: string[]): PartsNotetype => ({
      ...{ id, fields, name: fields[0]! },
      templates: [[`{{${fields[0]}}}`, fields[0]!]],
    });
    await importParts(database, {
      notetypes: [type(7, "Other")],
      notes: [{ id: 9, guid: "x", mid: 7, fields: ["x"] }],
    });
    const parts = (mid: number, mod: number, ...texts: string[]): PackageParts => ({
      notetypes: [type(7, "Word", "Meaning"), type(8, "Verb", "Past", "Meaning")],
      notes: [
        { id: 1, guid: "a", mid, mod, fields: texts },
        { id: 2, guid: "b", mid: 7, fields: ["sun", "Sonne"] },
        { id: 3, guid: "c", mid: 8, fields: ["see", "saw", "sehen"] },
      ],
    });
    await importParts(database, parts(7, 100, "go", "gehen"));
    await importParts(database, parts(8, 200, "go", "went", "gehen"), "always");
    expect(
      await database.runSelect(
        `SELECT flds, (SELECT group_concat(name) FROM fields WHERE ntid = mid) AS fields FROM notes ORDER BY id`,
      ),
    ).toEqual([
      { flds: "go\x1fwent\x1fgehen", fields: "Verb,Past,Meaning" },
      { flds: "sun\x1fSonne", fields: "Word,Meaning" },
      { flds: "see\x1fsaw\x1fsehen", fields: "Verb,Past,Meaning" },
      { flds: "x", fields: "Other" },
    ]);
  });

  it("gets the one of the package if its author has changed it", async () => {
    const { database } = await openCollection();
    await importParts(database, version(100, {}));
    await importParts(database, version(200, { mid: 800, fields: ["{{c1::uno}}", "one"] }), "always");
    expect(await noteA(database)).toEqual([{ mid: 800, flds: "{{c1::uno}}\x1fone" }]);
  });
});

it("updates notes whose fields and cards the learner has replaced by those of another note type", async () => {
  const { database } = await openCollection();
  const version = (mod: number, ...texts: string[]) =>
    importParts(
      database,
      {
        notetypes: [{ ...wordNotetype, mod }],
        notes: texts.map((text, id) => ({ id: id + 1, guid: `${id}`, fields: [text, "one"] })),
      },
      "always",
    );
  await version(100, "uno");
  const [{ mid }] = (await database.runSelect("SELECT mid FROM notes")) as [{ mid: NotetypeId }];
  const before = (await AnkiNotetypeRepository.getNotetypeById(database, mid))!;
  const now = Date.now();
  const form = withCopyOf(editNotetypeForm(before), stockNotetypeForKind(StockKind.basic), {
    now,
    language: "en",
  });
  await database.runInDatabaseTransaction((transaction) =>
    AnkiNotetypeRepository.updateNotetype(transaction, { ...notetypeEdit({ ...form, before }), now }),
  );
  await version(200, "uno, una", "dos");
  expect(
    await database.runSelect(
      `SELECT flds, CAST(templates.config AS TEXT) ->> 'qfmt' AS question FROM cards JOIN notes ON notes.id = nid
       JOIN templates ON ntid = mid AND templates.ord = cards.ord`,
    ),
  ).toEqual(["uno, una", "dos"].map((text) => ({ flds: `${text}\x1fone`, question: "{{Front}}" })));
});

describe("cards keep their template and their schedule if the templates", () => {
  const word = ["{{Word}}", "{{Meaning}}"] as const;
  const meaning = ["{{Meaning}}", "{{Word}}"] as const;
  const hint = ["{{Word}}?", "{{Meaning}}"] as const;
  const gap = ["{{Meaning}}?", "{{Word}}"] as const;

  const merge = (
    database: AppDatabase,
    mod: number,
    templates: PartsNotetype["templates"],
    ...days: number[]
  ) => {
    const cards = templates.map((_, ord) => ({ ord, ivl: days[ord] ?? 0, reps: days[ord] ? 3 : 0 }));
    const notes = [{ id: 1, guid: "a", fields: ["uno", "one"], cards }];
    return importParts(database, { notetypes: [{ ...wordNotetype, mod, templates }], notes }, "always");
  };
  const addTemplate = (database: AppDatabase, [qfmt, afmt]: readonly [string, string]) =>
    database.runInDatabaseTransaction(async (transaction) => {
      const [{ mid }] = (await transaction.runSelect<{ mid: NotetypeId }>("SELECT mid FROM notes")) as [
        { mid: NotetypeId },
      ];
      const now = Date.now();
      const texts = { name: "Own", qfmt, afmt, bqfmt: "", bafmt: "" };
      const place = { notetypeId: mid, now };
      const { ord } = await AnkiNotetypeRepository.saveTemplate(transaction, { ...texts, ...place });
      await AnkiNotetypeRepository.makeCards(transaction, { ...place, ord });
      await transaction.runStatement("UPDATE cards SET ivl = 50, reps = 5 WHERE ord = ?", [ord]);
    });
  const deleteTemplate = (database: AppDatabase, ord: number) =>
    database.runInDatabaseTransaction(async (transaction) => {
      const [note] = await transaction.runSelect<{ mid: NotetypeId }>("SELECT mid FROM notes");
      const place = { notetypeId: note!.mid, ord, now: Date.now() };
      await AnkiNotetypeRepository.deleteTemplate(transaction, place);
    });
  const renameField = (database: AppDatabase, name: string) =>
    database.runInDatabaseTransaction(async (transaction) => {
      const [note] = await transaction.runSelect<{ mid: NotetypeId }>("SELECT mid FROM notes");
      const before = (await AnkiNotetypeRepository.getNotetypeById(transaction, note!.mid))!;
      const fields = before.flds.map((field, origin) => ({
        field: field.name === name ? { ...field, name: `My ${name}` } : field,
        origin,
        nameInTemplates: field.name,
      }));
      await AnkiNotetypeRepository.updateNotetype(transaction, { before, fields, now: Date.now() });
    });
  /** Returns the question of each card, with its interval. */
  const cardsOf = async (database: AppDatabase) => {
    const rows = await database.runSelect<{ line: string }>(
      `SELECT coalesce(CAST(templates.config AS TEXT) ->> 'qfmt', 'aside') || ' ' || ivl AS line
       FROM cards JOIN notes ON notes.id = nid LEFT JOIN templates ON ntid = mid AND templates.ord = cards.ord
       ORDER BY line`,
    );
    return rows.map(({ line }) => line);
  };

  it.each([true, false])(
    "are the learner's own, new notes get their cards (only these: %s)",
    async (isOnly) => {
      const { database } = await openCollection();
      await merge(database, 100, [word], 10);
      await addTemplate(database, hint);
      if (isOnly) await deleteTemplate(database, 0);
      await importParts(database, { notes: [{ id: 2, guid: "b", fields: ["dos", "two"] }] });
      const others = isOnly ? [] : ["{{Word}} 0", "{{Word}} 10"];
      expect(await cardsOf(database)).toEqual([...others, "{{Word}}? 0", "{{Word}}? 50"]);
    },
  );

  it("are the learner's own, an update leads to the same deck each time", async () => {
    const { database } = await openCollection();
    const update = async (...dids: number[]) => {
      const notes = dids.map((did, id) => ({
        id: id + 1,
        guid: `${id}`,
        fields: ["uno", "one"],
        cards: [{ did }],
      }));
      const { summary } = await importParts(database, {
        decks: { 1500: "Words", 1600: "More words" },
        notes,
      });
      return summary.deckId;
    };
    await update(1500, 1500);
    await addTemplate(database, hint);
    expect([await update(1500, 1500, 1600), await update(1500, 1500, 1600)]).toEqual([1500, 1500]);
  });

  it.each<
    [string, PartsNotetype["templates"], ((database: AppDatabase) => Promise<unknown>) | undefined, string[]]
  >([
    [
      "in the collection are fewer",
      [word, meaning],
      (database) => deleteTemplate(database, 0),
      ["{{Meaning}} 20"],
    ],
    [
      "in the collection are more",
      [word, meaning],
      (database) => addTemplate(database, hint),
      ["{{Meaning}} 20", "{{Word}} 10", "{{Word}}? 50"],
    ],
    [
      "in the collection are different",
      [word, meaning],
      async (database) => {
        await addTemplate(database, hint);
        await deleteTemplate(database, 0);
      },
      ["{{Meaning}} 20", "{{Word}}? 50"],
    ],
    ["are in another order", [meaning, word], undefined, ["{{Meaning}} 20", "{{Word}} 10"]],
    [
      "have a new one before them",
      [gap, word, meaning],
      undefined,
      ["{{Meaning}} 20", "{{Meaning}}? 0", "{{Word}} 10"],
    ],
    ["were rewritten", [hint, gap], undefined, ["{{Meaning}}? 20", "{{Word}}? 10"]],
    [
      "have a new one before them, and the learner has renamed a field",
      [gap, word, meaning],
      (database) => renameField(database, "Word"),
      ["{{Meaning}} 20", "{{Meaning}}? 0", "{{My Word}} 10"],
    ],
    [
      "have a new one before them, and the learner has added one",
      [gap, word, meaning],
      (database) => addTemplate(database, hint),
      ["{{Meaning}} 20", "{{Meaning}}? 0", "{{Word}} 10", "{{Word}}? 50"],
    ],
  ])("%s", async (_what, templates, change, expected) => {
    const { database } = await openCollection();
    await merge(database, 100, [word, meaning], 10, 20);
    await change?.(database);
    await merge(database, 200, templates);
    expect(await cardsOf(database)).toEqual(expected);
    await merge(database, 200, templates);
    expect(await cardsOf(database)).toEqual(expected);
  });

  it("in the collection are more, and the author has added a field", async () => {
    const { database } = await openCollection();
    await merge(database, 100, [word], 10);
    await addTemplate(database, hint);
    const notetype = { ...wordNotetype, mod: 9_000_000_000, fields: ["Word", "Meaning", "Sound"] };
    const notes = [{ id: 1, guid: "a", fields: ["uno", "one", "la"] }];
    await importParts(database, { notetypes: [{ ...notetype, templates: [word] }], notes }, "always");
    expect(await cardsOf(database)).toEqual(["{{Word}} 10", "{{Word}}? 50"]);
  });
});

describe("decks of a package", () => {
  const deckNames = async (database: AppDatabase) =>
    (await database.runSelect<{ name: string }>("SELECT name FROM decks ORDER BY name")).map(
      ({ name }) => name,
    );

  it("are recognized by their cards if the learner has renamed them", async () => {
    const { database } = await openCollection();
    const decks = { 1500: "Spanish", 1501: "Spanish::Nouns" };
    const note = (id: number, did: number) => ({ id, guid: `${id}`, fields: ["a", "b"], cards: [{ did }] });
    await importParts(database, { decks, notes: [note(1, 1501), note(2, 1501)] });
    await database.runInDatabaseTransaction((transaction) =>
      transaction.runStatement("UPDATE decks SET name = replace(name, 'Spanish', 'Español')"),
    );
    const { summary } = await importParts(database, {
      decks: { ...decks, 1502: "Spanish::Verbs" },
      notes: [note(1, 1501), note(2, 1501), note(3, 1501), note(4, 1502)],
    });
    expect(summary.deckId).toBe(1500);
    expect(await deckNames(database)).toEqual(["Default", "Español", "Español::Nouns", "Español::Verbs"]);
    expect(await database.runSelect("SELECT did FROM cards ORDER BY id")).toEqual(
      [1501, 1501, 1501, 1502].map((did) => ({ did })),
    );
  });

  it("inherit the options of their parent if they are new", async () => {
    const { database } = await openCollection();
    const version = (name: string, id: number) =>
      importParts(database, {
        decks: { 1500: "Spanish", [id]: name },
        notes: [{ id, guid: name, fields: ["a", "b"], cards: [{ did: id }] }],
      });
    await version("Spanish::Nouns", 1501);
    await database.runInDatabaseTransaction((transaction) =>
      transaction.runStatement(`UPDATE decks SET common = CAST('{"conf":7}' AS BLOB) WHERE name = 'Spanish'`),
    );
    await version("Spanish::Verbs", 1502);
    const decks = await DeckRepository.getAllDecks(database);
    expect(decks.map(({ name, conf }) => `${name} ${conf}`)).toEqual([
      "Default 1",
      "Spanish 7",
      "Spanish::Nouns 1",
      "Spanish::Verbs 7",
    ]);
  });

  it("are merged into the collection's default deck, in any language", async () => {
    const { database } = await openCollection();
    await importParts(database, {
      decks: { 1: "默认", 1500: "法语" },
      notes: [
        { id: 11, guid: "a", fields: ["aller", "to go"], cards: [{ did: 1500 }] },
        { id: 12, guid: "b", fields: ["venir", "to come"], cards: [{ did: 1 }] },
      ],
    });
    const decks = await database.runSelect(
      "SELECT name, (SELECT count(*) FROM cards WHERE did = decks.id) AS cards FROM decks ORDER BY id",
    );
    expect(decks).toEqual([
      { name: "Default", cards: 1 },
      { name: "法语", cards: 1 },
    ]);
  });

  it("are found by name if only a few of their notes are known", async () => {
    const { database } = await openCollection();
    const notes = (count: number) =>
      Array.from({ length: count }, (_, id) => ({ id: id + 1, guid: `${id}`, fields: ["a", "b"] }));
    await importParts(database, { decks: { 1500: "Hundred words" }, notes: notes(1) });
    await importParts(database, {
      decks: { 1600: "Thousand words", [testDeckId]: "Thousand" },
      notes: notes(9),
    });
    expect(await deckNames(database)).toContain("Thousand");
  });

  it("are only created for cards, and the summary names the deck that has them", async () => {
    const { database } = await openCollection();
    const note = (id: number) => ({ id, guid: `${id}`, fields: ["a", "b"] });
    const notes = [1, 2, 3].map((id) => ({ ...note(id), cards: [{ did: 1500 + id }] }));
    const own = { 1501: "Mine::Nouns", 1502: "Mine::Verbs", 1503: "Mine::Rest" };
    await importParts(database, { decks: own, notes });
    // Another program's package with the same cards, which are in other decks here.
    const { summary } = await importParts(database, {
      decks: { 1600: "Spanish", 1601: "Spanish::All" },
      notes: [1, 2, 3].map((id) => ({ ...note(id), cards: [{ did: 1601 }] })),
    });
    expect(await deckNames(database)).toEqual([
      "Default",
      "Mine",
      "Mine::Nouns",
      "Mine::Rest",
      "Mine::Verbs",
    ]);
    expect(await database.runSelect("SELECT name FROM decks WHERE id = ?", [summary.deckId!])).toEqual([
      { name: "Mine" },
    ]);
  });

  it("have a limited depth, and names of a limited length", async () => {
    const { database } = await openCollection();
    const deep = ["a".repeat(5_000_000), ...Array.from({ length: 3000 }, (_, level) => level)].join("::");
    await importParts(database, {
      decks: { [testDeckId]: deep },
      notes: [{ id: 1, guid: "a", fields: ["uno", "one"] }],
    });
    const [longest] = await database.runSelect<{ name: string }>(
      "SELECT name FROM decks ORDER BY length(name) DESC",
    );
    expect(longest!.name.split("::").length).toBeLessThanOrEqual(30);
    expect(longest!.name.length).toBeLessThan(1000);
  });

  it("lose the empty parts of their names", async () => {
    const { database } = await openCollection();
    await importParts(database, {
      decks: { 1500: "A::::B", 1501: "" },
      notes: [
        { id: 1, guid: "a", fields: ["a", "b"], cards: [{ did: 1500 }] },
        { id: 2, guid: "b", fields: ["a", "b"], cards: [{ did: 1501 }] },
      ],
    });
    expect(await deckNames(database)).toEqual(["A", "A::B", "Default"]);
  });
});

it.each(["author", "learner"])(
  "deletes the card of a removed blank, or suspends it until the %s restores the blank if it was studied",
  async (person) => {
    const { database } = await openCollection();
    const notetypes = [
      { ...wordNotetype, type: 1, templates: [["{{cloze:Word}}", "{{cloze:Word}}"] as const] },
    ];
    const version = (mod: number, text: string, reps: readonly number[]) =>
      importParts(
        database,
        {
          notetypes,
          notes: [
            {
              id: 1,
              guid: "a",
              mod,
              fields: [text, ""],
              cards: reps.map((reps, ord) => ({ ord, reps })),
            },
          ],
        },
        "always",
      );
    await version(1, "{{c1::uno}} {{c2::dos}} {{c3::tres}}", [1, 0, 4]);
    await version(2, "{{c1::uno}} dos tres", [1]);
    expect(await database.runSelect("SELECT ord, queue FROM cards ORDER BY ord")).toEqual([
      { ord: 0, queue: 0 },
      { ord: 2, queue: -1 },
    ]);
    const restored = "{{c1::uno}} {{c2::dos}} {{c3::tres}}";
    if (person === "author") await version(3, restored, [1, 0, 0]);
    else
      await database.runInDatabaseTransaction(async (transaction) => {
        const id = 1 as NoteId;
        const notetype = (await readStoredNote(transaction, id))!.notetype!;
        const note = { id, notetype, fields: [restored, ""], tags: [], deckId: testDeckId as DeckId };
        await saveEditedNote(transaction, { ...note, movesCards: false, now: Date.now() });
      });
    expect(await database.runSelect("SELECT ord, queue, reps FROM cards ORDER BY ord")).toEqual([
      { ord: 0, queue: 0, reps: 1 },
      { ord: 1, queue: 0, reps: 0 },
      { ord: 2, queue: 0, reps: 4 },
    ]);
  },
);

it("keeps ids apart that are too long for a JavaScript number", async () => {
  const { database } = await openCollection();
  const long = 2n ** 62n;
  await importParts(database, {
    decks: { [`${long + 1n}`]: "Long" },
    notetypes: [{ ...wordNotetype, id: long + 3n }],
    notes: [
      {
        id: long + 5n,
        guid: "a",
        mid: long + 3n,
        fields: ["uno", "one"],
        cards: [{ id: long, did: long + 1n }],
      },
      {
        id: long + 6n,
        guid: "b",
        mid: long + 3n,
        fields: ["dos", "two"],
        cards: [{ id: long + 1n, did: long + 1n }],
      },
    ],
  });
  expect(
    await database.runSelect(
      `SELECT guid, decks.name FROM cards JOIN notes ON notes.id = nid JOIN decks ON decks.id = did
       JOIN notetypes ON notetypes.id = mid ORDER BY guid`,
    ),
  ).toEqual([
    { guid: "a", name: "Long" },
    { guid: "b", name: "Long" },
  ]);
});

it("keeps two pictures apart whose names only differ in the encoding of an accent", async () => {
  const { database, media } = await openCollection();
  const version = (guid: string, name: string) =>
    importParts(database, {
      notes: [{ id: guid.length, guid, fields: [`<img src="${name}">`] }],
      media: { [name]: guid },
    });
  await version("a", "caf\u00e9.jpg");
  await version("bb", "cafe\u0301.jpg");
  expect(await notesOf(database)).toEqual([
    'a <img src="caf\u00e9.jpg"> 0:0',
    'bb <img src="cafe\u0301_1.jpg"> 0:0',
  ]);
  expect(await (await media.read("cafe\u0301_1.jpg"))?.text()).toBe("bb");
});

it("skips and reports media whose names lead to other folders", async () => {
  const { database, media } = await openCollection();
  const names = ["../up.png", "C:\\boot.png", "..", "good.png"];
  const files = Object.fromEntries(names.map((name) => [name, "x"]));
  const { summary } = await importParts(database, { ...spanish, media: files });
  expect(summary.missingMedia).toEqual(["../up.png", "C:\\boot.png", ".."]);
  expect(summary.cardCount).toBe(2);
  expect(await media.names()).toEqual(["good.png"]);
});

describe("an import changes nothing and reports the reason:", () => {
  const buildWith = (parts: PackageParts) => () => buildPackage({ ...spanish, ...parts });
  const cut = async (share: number) => {
    const file = await buildPackage(spanish);
    return new File([file.slice(0, Math.floor(file.size * share))], "cut.apkg");
  };
  const damaged = (notes: readonly PartsNote[]) => async () => {
    const archive = await PackageArchive.open(await buildPackage({ notes }));
    const database = await archive.read("collection.anki2");
    database.fill(7, database.length / 4, database.length / 2);
    return buildPackage({ members: { "collection.anki2": database } });
  };
  /** Makes the pages of the notes refer to one another, sixty times each. Reading them would never end. */
  const circling = async () => {
    const archive = await PackageArchive.open(await buildPackage({ notes: manyNotes }));
    const database = await archive.read("collection.anki2");
    const bytes = new DataView(database.buffer, database.byteOffset, database.length);
    const size = bytes.getUint16(16);
    const pages = Array.from({ length: database.length / size }, (_, index) => index * size).slice(1);
    const cellsOf = (page: number) => bytes.getUint16(page + 3);
    const [root] = pages
      .filter((page) => bytes.getUint8(page) === 5)
      .sort((a, b) => cellsOf(b) - cellsOf(a)) as [number];
    const pointers = [
      8,
      ...Array.from({ length: cellsOf(root) }, (_, cell) => bytes.getUint16(root + 12 + 2 * cell)),
    ];
    const children = pointers.map((at) => (bytes.getUint32(root + at) - 1) * size);
    const chain = [root, ...children.slice(0, 12)];
    for (const [index, page] of chain.entries()) {
      database.copyWithin(page, root, root + size);
      const next = chain[index + 1] ?? children.at(-1)!;
      for (const at of pointers) bytes.setUint32(page + at, next / size + 1);
    }
    return buildPackage({ members: { "collection.anki2": database } });
  };
  const locked = async () => {
    const writer = new ZipWriter(new BlobWriter(), { password: "secret", useWebWorkers: false });
    await writer.add("collection.anki2", new TextReader("words"));
    return new File([await writer.close()], "locked.apkg");
  };
  const manyNotes = Array.from({ length: 3000 }, (_, id) => ({
    id: id + 1,
    guid: `${id}`,
    fields: ["word"],
  }));
  const longNote = { id: 1, guid: "long", fields: ["word ".repeat(100_000)] };

  it.each<[what: string, build: () => Promise<File>, text: Text, platform?: Partial<ImportPlatform>]>([
    ["no zip", async () => new File(["just some words"], "words.apkg"), readTexts.notAPackage],
    ["empty", async () => new File([], "empty.apkg"), readTexts.notAPackage],
    ["cut off", () => cut(0.6), readTexts.cutOff],
    ["locked with a password", locked, readTexts.encrypted],
    ["no collection", buildWith({ members: { "collection.anki2": undefined } }), readTexts.noCollection],
    [
      "only the note that asks to update",
      buildWith({ layout: "newer", members: { "collection.anki21b": undefined } }),
      readTexts.noCollection,
    ],
    ["no database", buildWith({ members: { "collection.anki2": "words" } }), readTexts.damagedCollection],
    [
      "no zstd",
      buildWith({ layout: "newer", members: { "collection.anki21b": "words" } }),
      readTexts.damagedCollection,
    ],
    ["a damaged database", damaged(manyNotes), readTexts.damagedCollection],
    ["damage inside a long text", damaged([longNote]), readTexts.damagedCollection],
    [
      "a media map that is no JSON",
      buildWith({ members: { media: "{0: casa" } }),
      readTexts.damagedMediaList,
    ],
    [
      "an invalid media list",
      buildWith({ layout: "newer", members: { media: "{}" } }),
      readTexts.damagedMediaList,
    ],
    [
      "a newer layout",
      buildWith({ layout: "newer", members: { meta: protobuf([[1, 4]]) } }),
      readTexts.newerLayout,
    ],
    ["a zip bomb", buildWith({ members: { bomb: new Uint8Array(40_000_000) } }), readTexts.outOfProportion],
    [
      "a zstd bomb",
      buildWith({ layout: "newer", members: { "collection.anki21b": zstdBomb } }),
      readTexts.outOfProportion,
    ],
    [
      "a collection that would need two gigabytes of memory to unpack",
      buildWith({
        layout: "newer",
        members: {
          "collection.anki21b": new Uint8Array([0x28, 0xb5, 0x2f, 0xfd, 0, 0xa8, ...Array(20).fill(0)]),
        },
      }),
      readTexts.outOfProportion,
    ],
    [
      "an endless view of notes",
      buildWith({
        sql: `ALTER TABLE notes RENAME TO few; CREATE VIEW notes AS
          WITH RECURSIVE endless AS (SELECT * FROM few UNION ALL SELECT * FROM endless) SELECT * FROM endless`,
      }),
      readTexts.damagedCollection,
    ],
    ["notes whose pages point in circles", circling, readTexts.damagedCollection],
    [
      "a generated column that fills the memory",
      buildWith({ sql: "ALTER TABLE notes ADD COLUMN more GENERATED ALWAYS AS (zeroblob(900000000))" }),
      readTexts.damagedCollection,
    ],
    [
      "a picture that claims to unpack to two gigabytes",
      buildWith({
        layout: "newer",
        members: {
          media: zstdFrame(
            protobuf([
              [
                1,
                protobuf([
                  [1, "casa.jpg"],
                  [2, 2_000_000_000],
                ]),
              ],
            ]),
          ),
        },
      }),
      readTexts.outOfProportion,
    ],
    [
      "more media than fit on the disk",
      buildWith({ media: { "film.mp4": new Uint8Array(3_000_000) } }),
      readTexts.noSpace("3 MB", "2 MB"),
      { freeSpace: async () => 2_000_000 },
    ],
  ])("%s", async (_what, build, text, platform) => {
    const { database, media } = await openCollection(platform);
    await importParts(database, { notes: [{ id: 1, guid: "a", fields: ["uno", "one"] }] }).catch(() => {});
    const before = await notesOf(database);
    await expect(importFile(database, await build())).rejects.toEqual(new Refusal(text));
    expect(await notesOf(database)).toEqual(before);
    expect(await media.names()).toEqual([]);
  });

  // Must not be reported as damage of the learner's collection.
  it("damage in any one page", async () => {
    const archive = await PackageArchive.open(await buildPackage({ notes: manyNotes.slice(0, 900) }));
    const whole = await archive.read("collection.anki2");
    const size = new DataView(whole.buffer, whole.byteOffset).getUint16(16);
    const { database } = await openCollection();
    for (let page = size; page < whole.length; page += size) {
      const bytes = whole.slice().fill(7, page, page + size);
      const file = await buildPackage({ members: { "collection.anki2": bytes } });
      await expect(importFile(database, file)).rejects.toEqual(new Refusal(readTexts.damagedCollection));
    }
  });
});

it("undoes everything when the learner cancels", async () => {
  const { database, media } = await openCollection();
  const { packageId } = await database.runJob(analysePackage, { file: await buildPackage(spanish) });
  const controller = new AbortController();
  const importing = database.runJob(
    importPackage,
    { packageId, policy: "never" },
    { signal: controller.signal },
  );
  controller.abort();
  await expect(importing).rejects.toThrow("abort");
  expect(await database.runSelect("SELECT * FROM notes")).toEqual([]);
  expect(await database.runSelect("SELECT * FROM media")).toEqual([]);
  expect(await media.names()).toEqual([]);
  await expect(database.runJob(importPackage, { packageId, policy: "never" })).rejects.toEqual(
    new Refusal(texts.notAnalysed),
  );
});

it.each([
  ["id", `replace(models, '"sticky"', '"id":5,"sticky"')`],
  ["number", `replace(models, '"ord":1', '"ord":0')`],
])("keeps the texts of fields that have the same %s in the package", async (_what, models) => {
  const { database } = await openCollection();
  const notes = [{ id: 1, guid: "casa", fields: ["casa", "house"] }];
  await importParts(database, { notes, sql: `UPDATE col SET models = ${models}` });
  expect(await notesOf(database)).toEqual([expect.stringContaining("house")]);
});

it("imports a large collection with hundreds of note types", async () => {
  const { database } = await openCollection();
  const notetypes = Array.from({ length: 400 }, (_, id) => ({
    ...wordNotetype,
    id: id + 1,
    name: `Type ${id}`,
  }));
  const notes = Array.from({ length: 10_000 }, (_, id) => ({
    id: id + 1,
    guid: `note${id}`,
    mid: (id % notetypes.length) + 1,
    fields: ["casa", "house"],
  }));
  const { summary } = await importParts(database, { notetypes, notes });
  expect(summary.cardCount).toBe(notes.length);
});

it("gives a note its author's other note type if the author has created both in this app", async () => {
  const { database } = await openCollection();
  const other = {
    ...wordNotetype,
    id: 8,
    name: "Phrases",
    fields: ["Phrase", "Sense"],
    templates: [["{{Phrase}}", "{{Sense}}"]] as const,
  };
  const version = (mid: number, mod: number): PackageParts => ({
    notetypes: [{ ...wordNotetype, id: 7 }, other],
    notes: [
      { id: 1, guid: "casa", fields: ["casa", "house"], mid, mod },
      { id: 2, guid: "perro", fields: ["perro", "dog"], mid: 7 },
    ],
    sql: [0, 1]
      .map((ord) => `'"ord":${ord},"sticky"', '"id":${newPartId(1.7e12, ord)},"ord":${ord},"sticky"'`)
      .map((change) => `UPDATE col SET models = replace(models, ${change});`)
      .join(""),
  });
  await importParts(database, version(7, 100));
  await importParts(database, version(8, 200), "ifNewer");
  expect(await database.runSelect("SELECT mid FROM notes ORDER BY id")).toEqual([{ mid: 8 }, { mid: 7 }]);
});

it("keeps one note type for a deck whose author adds a field, also if its id is too long for a number", async () => {
  const { database } = await openCollection();
  const id = 8_234_567_890_123_456_789n;
  const version = (mod: number, fields: readonly string[]): PackageParts => ({
    notetypes: [{ ...wordNotetype, id, mod, fields }],
    notes: ["casa", "perro"].map((guid, index) => ({ id: index + 1, guid, fields, mid: id })),
  });
  await importParts(database, version(100, ["Word", "Meaning"]));
  await importParts(database, version(200, ["Word", "Example", "Meaning"]));
  expect(
    await database.runSelect("SELECT flds, count(DISTINCT mid) AS types FROM notes GROUP BY flds"),
  ).toEqual([{ flds: ["Word", "Example", "Meaning"].join("\x1f"), types: 1 }]);
});
