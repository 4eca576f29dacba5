import { expect, it } from "vitest";
import { deleteItems } from "../../core/db/batchOperations";
import type { AppDatabase } from "../../core/db/engine/AppDatabase";
import type { SqlValue } from "../../core/db/engine/SqliteConnection";
import type { NoteId } from "../../core/db/ids";
import { openTestCollection } from "../../core/db/setup/openTestCollection";
import {
  deleteMediaRows,
  needsMediaCleanup,
  requestMediaCleanup,
  storeMediaStatement,
} from "../../core/db/storedMedia";
import { collectUnusedMedia } from "./collectUnusedMedia";

/**
 * Deletes the only note that names these files. Returns the files that stay in the media table if other notes
 * and templates have these texts.
 */
async function keptMedia(
  names: readonly string[],
  { note = "", template = "", writtenMeanwhile = "" }: Record<string, string>,
) {
  const database = await openTestCollection();
  await database.runInDatabaseTransaction(async (transaction) => {
    await transaction.runStatements(
      `INSERT INTO notes (id, guid, mid, mod, usn, tags, flds, sfld, csum, flags, data)
       VALUES (?, '', 1, 0, 0, '', ?, '', 0, 0, '')`,
      [
        [1, names.join(" ")],
        [2, note],
      ],
    );
    await transaction.runStatement(
      "UPDATE templates SET config = CAST(json_set(CAST(config AS TEXT), '$.qfmt', ?) AS BLOB)",
      [template],
    );
    for (const fname of names) {
      const { sql, params } = storeMediaStatement({ fname, csum: "", size: 1 }, 0);
      await transaction.runStatement(sql, params);
    }
  });
  expect(await needsMediaCleanup(database)).toBe(false);
  await database.runInDatabaseTransaction((transaction) =>
    deleteItems(transaction, { notes: [1 as NoteId] }),
  );
  expect(await needsMediaCleanup(database)).toBe(true);
  const busy: AppDatabase = Object.create(database);
  busy.runSelect = async <Row>(sql: string, params?: readonly SqlValue[]) => {
    const rows = await database.runSelect<Row>(sql, params);
    if (writtenMeanwhile && rows.length === 0)
      await database.runInDatabaseTransaction((transaction) =>
        transaction.runStatement("UPDATE notes SET flds = ?, mod = unixepoch()", [writtenMeanwhile]),
      );
    return rows;
  };
  await collectUnusedMedia(busy, [names], new AbortController().signal);
  expect(await needsMediaCleanup(database)).toBe(false);
  const rows = await database.runSelect<{ fname: string }>("SELECT fname FROM media ORDER BY rowid");
  return rows.map(({ fname }) => fname);
}

it.each<[names: string[], texts: Record<string, string>]>([
  [["a.mp3", "b.mp3"], { note: "word[sound:b.mp3]" }],
  [["猫 1.jpg"], { note: 'x\x1f<img src="猫 1.jpg">' }],
  [["100% sure.jpg"], { note: "<img src=100%25%20sure.jpg>" }],
  [["a&b.jpg"], { note: '<img src="a&amp;b.jpg">' }],
  [["caf\u00e9.jpg"], { note: '<img src="cafe\u0301.jpg">' }],
  [["map.jpg"], { note: "front\x1fmap.jpg" }],
  [["_flag.png"], { template: '<img src="_flag.png">' }],
  [["_fr.png"], { template: '<img src="_{{Flag}}">', note: "la France\x1ffr.png" }],
  [["casa.mp3"], { template: "[sound:{{Word}}.mp3]" }],
  [["casa.mp3"], { template: "<script>new Audio(word + '.mp3')</script>" }],
  [["france_flag.png"], { template: '<img src="{{Country}}_flag.png">', note: "france" }],
  [["img7.png"], { template: '<img src="img{{Number}}">', note: "7.png" }],
  [["sch\u00f6n.jpg"], { note: '<img src="sch&ouml;n.jpg">' }],
  [["\u732b.jpg"], { note: '<img src="%E7%8C%AB.jpg">' }],
  [["a-name-without-an-ending"], {}],
  [["a.mp3"], { writtenMeanwhile: "[sound:a.mp3]" }],
])("keeps all of %j while a text may refer to one of them: %j", async (names, texts) => {
  expect(await keptMedia(names, texts)).toEqual(names);
});

it("runs again at the next start if notes were deleted meanwhile", async () => {
  const database = await openTestCollection();
  const secondsAgo = Math.floor(Date.now() / 1000) - 5;
  await database.runInDatabaseTransaction(async (transaction) => {
    await requestMediaCleanup(transaction);
    await deleteMediaRows(transaction, [], secondsAgo);
  });
  expect(await needsMediaCleanup(database)).toBe(true);
});

it("handles more files than a function can have arguments", async () => {
  const names = Array.from({ length: 150_000 }, (_, index) => `${index}.mp3`);
  const database = await openTestCollection();
  await collectUnusedMedia(database, [names], new AbortController().signal);
});

it.each<Record<string, string>>([
  {},
  { note: "casa. mp3, <img src='mi_casa.mp3'> and other.mp3" },
  { note: "other.jpg" },
])("removes media that nothing refers to: %j", async (texts) => {
  expect(await keptMedia(["casa.mp3", "perro.mp3"], texts)).toEqual([]);
});
