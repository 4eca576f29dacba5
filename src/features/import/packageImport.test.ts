import { expect, it } from "vitest";
import type { AppDatabase } from "../../core/db/AppDatabase";
import { openTestCollection } from "../../core/db/openTestCollection";
import { memoryMediaStore } from "../../platform/MediaStore";
import { importJobs } from "./importJobs";
import type { ImportPlatform } from "./openPackage";
import { openInMemory } from "./packageDatabase";
import { analysePackage, importPackage, type MergePolicy } from "./packageImport";
import { buildTestPackage, type TestPackage } from "./testPackage";

const now = Date.parse("2026-03-09T12:00:00Z");

async function openCollection(platform: Partial<ImportPlatform> = {}) {
  const media = memoryMediaStore();
  const jobs = importJobs({
    media,
    openDatabase: openInMemory,
    freeSpace: async () => Number.POSITIVE_INFINITY,
    now: () => now,
    ...platform,
  });
  return { database: await openTestCollection(jobs), media };
}

async function importFile(database: AppDatabase, file: File, policy: MergePolicy = "never") {
  const { packageId, ...analysis } = await database.runJob(analysePackage, { file });
  return { analysis, summary: await database.runJob(importPackage, { packageId, policy }) };
}

const importParts = async (database: AppDatabase, parts: TestPackage, policy?: MergePolicy) =>
  importFile(database, await buildTestPackage(parts), policy);

const spanish: TestPackage = {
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
      cards: [{ did: 1500 }],
    },
  ],
  media: { "casa.jpg": "picture of a house", "perro.mp3": "woof" },
};

it.each(["older", "newer"] as const)(
  "brings decks, note types, cards and media out of the %s layout",
  async (layout) => {
    const { database, media } = await openCollection();
    const { analysis, summary } = await importParts(database, { ...spanish, layout });
    expect(analysis).toEqual({
      deckName: "Languages::Spanish",
      cardCount: 2,
      tagCount: 2,
      duplicateCount: 0,
    });
    expect(summary).toMatchObject({
      notes: { new: 2, updated: 0, duplicate: 0 },
      cardCount: 2,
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
        notetype: "LanguagesWords",
      },
      {
        flds: "perro[sound:perro.mp3]\x1fdog",
        tags: "noun",
        deck: "Languages::Spanish",
        notetype: "LanguagesWords",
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
