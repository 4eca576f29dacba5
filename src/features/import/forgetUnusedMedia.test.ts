/*
 * Checks which files stay in the list of media once the note that named them is deleted. Each case
 * fills a fresh collection, deletes that note and runs the search with all names as one pack, so
 * the files stay or go together.
 */
import { expect, it } from "vitest";
import { deleteItems } from "../../core/db/batchOperations";
import type { NoteId } from "../../core/db/ids";
import { openTestCollection } from "../../core/db/setup/openTestCollection";
import { isMediaInDoubt, storeMediaStatement } from "../../core/db/storedMedia";
import { forgetUnusedMedia } from "./forgetUnusedMedia";

/** What stays in the list of media when the only note that named these files has gone, and others have these texts. */
async function keptMedia(names: readonly string[], { note = "", template = "" }) {
  const database = await openTestCollection();
  await database.runInDatabaseTransaction(async (transaction) => {
    // Note 1 names all files and is deleted later; note 2 holds the text under test.
    await transaction.runStatements(
      `INSERT INTO notes (id, guid, mid, mod, usn, tags, flds, sfld, csum, flags, data)
       VALUES (?, '', 1, 0, 0, '', ?, '', 0, 0, '')`,
      [
        [1, names.join(" ")],
        [2, note],
      ],
    );
    // Has no WHERE, so every template gets this question, even if it is empty.
    await transaction.runStatement(
      "UPDATE templates SET config = CAST(json_set(CAST(config AS TEXT), '$.qfmt', ?) AS BLOB)",
      [template],
    );
    for (const fname of names) {
      const { sql, params } = storeMediaStatement({ fname, csum: "", size: 1 }, 0);
      await transaction.runStatement(sql, params);
    }
  });
  // The doubt must come from the deletion and end with the search, hence the three checks.
  expect(await isMediaInDoubt(database)).toBe(false);
  await database.runInDatabaseTransaction((transaction) =>
    deleteItems(transaction, { notes: [1 as NoteId] }),
  );
  expect(await isMediaInDoubt(database)).toBe(true);
  await forgetUnusedMedia(database, [names]);
  expect(await isMediaInDoubt(database)).toBe(false);
  // In the order of insertion, so the result can be compared with names directly.
  const rows = await database.runSelect<{ fname: string }>("SELECT fname FROM media ORDER BY rowid");
  return rows.map(({ fname }) => fname);
}

// In the first case, b.mp3 alone keeps a.mp3, too. For _fr.png, the note's fr.png matches what is
// left of the name after the underscore. The last name has no ending to search for, so its pack is
// never given up.
it.each<[names: string[], texts: { note?: string; template?: string }]>([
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
  [["a-name-without-an-ending"], {}],
])("keeps all of %j while something may name one of them: %j", async (names, texts) => {
  expect(await keptMedia(names, texts)).toEqual(names);
});

// Near misses: a space after the dot breaks the ending, and the underscore in mi_casa.mp3 is not a
// sign after which a name can start.
it.each([{}, { note: "casa. mp3, <img src='mi_casa.mp3'> and other.mp3" }, { note: "other.jpg" }])(
  "forgets media that nothing names any more: %j",
  async (texts) => {
    expect(await keptMedia(["casa.mp3", "perro.mp3"], texts)).toEqual([]);
  },
);
