import { beforeEach, expect, it } from "vitest";
import type { AppDatabase } from "../engine/AppDatabase";
import type { SqlValue } from "../engine/SqliteConnection";
import { openTestCollection } from "../setup/openTestCollection";
import { repairCollection, repairCollectionJob } from "./repairCollection";

let database: AppDatabase;

beforeEach(async () => {
  database = await openTestCollection(repairCollectionJob);
  const count = "WITH RECURSIVE count (n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM count WHERE n < 1000)";
  await run(`${count} INSERT INTO notes SELECT n, n, 1, 0, -1, '', 'casa', 'casa', 0, 0, '' FROM count`);
  await run(
    `${count} INSERT INTO cards SELECT n, n, 5, 0, 0, -1, 0, 0, n, 0, 2500, 0, 0, 0, 0, 0, 0, '' FROM count`,
  );
});

const run = (sql: string, params: SqlValue[] = []) =>
  database.runInDatabaseTransaction((transaction) => transaction.runStatement(sql, params));

/** Damages one page of a table or an index. */
const damage = (name: string, page = 0) =>
  run(
    `UPDATE sqlite_dbpage SET data = CAST(replace(hex(zeroblob(4096)), '0', 'a') AS BLOB)
     WHERE pgno = (SELECT pageno FROM dbstat WHERE name = ? ORDER BY path LIMIT 1 OFFSET ?)`,
    [name, page],
  );

const countCards = () =>
  database.runSelect<{ cards: number }>("SELECT count(*) AS cards FROM cards WHERE did = 5").then(
    ([row]) => row?.cards,
    () => "unreadable",
  );

it("repairs damaged indexes without loss, and reports damaged tables", async () => {
  await damage("cards_did_queue_due");
  expect(await countCards()).not.toBe(1000);
  expect(await database.runJob(repairCollection, {})).toBe(true);
  expect(await countCards()).toBe(1000);

  await damage("media");
  expect(await database.runJob(repairCollection, {})).toBe(false);
  expect(await countCards()).toBe(1000);

  await damage("cards");
  await expect(database.runJob(repairCollection, {})).rejects.toThrow("malformed");
  expect(await countCards()).toBe(1000);
});

it("salvages the readable rows of damaged tables, and creates decks for cards that have lost theirs", async () => {
  for (const page of [1, 3]) await damage("cards", page);
  await damage("notes", 2);
  for (const name of ["decks", "sqlite_autoindex_config_1", "sqlite_sequence"]) await damage(name);
  expect(await database.runJob(repairCollection, { lostDeck: "Deck" })).toBe(true);

  const cards = await database.runSelect<{ id: number }>("SELECT id FROM cards");
  const behindGaps = cards.filter(({ id }, index) => id !== (cards[index - 1]?.id ?? 0) + 1);
  expect(behindGaps).toHaveLength(2);
  expect(cards.at(-1)).toEqual({ id: 1000 });
  expect(await database.runSelect("SELECT id, name, face FROM decks")).toEqual([
    { id: 5, name: "Deck 1", face: 0 },
  ]);
  expect(await run("UPDATE cards SET did = 6")).toBe(cards.length);
});

it("repairs a damaged freelist, with which every write fails", async () => {
  await run("DELETE FROM notes WHERE id > 100");
  await run(`UPDATE sqlite_dbpage SET data = CAST(substr(data, 1, 32) || x'00ffffff' || substr(data, 37) AS BLOB)
    WHERE pgno = 1`);
  const write = () => run("UPDATE notes SET flds = hex(zeroblob(9000))");
  await expect(write()).rejects.toThrow("malformed");
  expect(await database.runJob(repairCollection, {})).toBe(true);
  expect(await write()).toBe(100);
});

it("does not loop forever in a circular freelist", async () => {
  // Deletes enough for a freelist of several pages.
  await run("INSERT INTO tags (tag, usn, config) VALUES ('large', -1, zeroblob(20000000))");
  await run("DELETE FROM tags");
  const [first] = await database.runSelect<{ data: Uint8Array }>(
    "SELECT data FROM sqlite_dbpage WHERE pgno = 1",
  );
  const list = first!.data.slice(32, 36);
  await run("UPDATE sqlite_dbpage SET data = CAST(?1 || substr(data, 5) AS BLOB) WHERE pgno = ?2", [
    list,
    new DataView(list.buffer).getUint32(0),
  ]);
  expect(await database.runJob(repairCollection, { lostDeck: "Deck" })).toBe(true);
  expect(await countCards()).toBe(1000);
});

it("does not loop forever if a damaged page leads back to an earlier row", async () => {
  const [pointers, size] = [8, 2];
  const place = pointers + 100 * size;
  await run(
    `UPDATE sqlite_dbpage
     SET data = CAST(substr(data, 1, ?1) || substr(data, ?2 + 1, ?3) || x'ffff' || substr(data, ?1 + 2 * ?3 + 1) AS BLOB)
     WHERE pgno = (SELECT pageno FROM dbstat WHERE name = 'notes' ORDER BY path LIMIT 1 OFFSET 1)`,
    [place, pointers, size],
  );
  expect(await database.runJob(repairCollection, { lostDeck: "Deck" })).toBe(true);
  expect(await countCards()).toBe(998);
});

it("skips a row with an impossible length", async () => {
  const [{ pgno, data }] = (await database.runSelect(
    `SELECT pgno, data FROM sqlite_dbpage
     WHERE pgno = (SELECT pageno FROM dbstat WHERE name = 'notes' ORDER BY path LIMIT 1 OFFSET 1)`,
  )) as [{ pgno: number; data: Uint8Array }];
  const lastRow = new DataView(data.buffer).getUint16(5);
  const [length, id, guid] = [[0x8f, 255, 255, 255, 127], 9, [0x87, 255, 255, 255, 127]];
  data.set([...length, id, 16, 0, ...guid], lastRow);
  await run("UPDATE sqlite_dbpage SET data = ? WHERE pgno = ?", [data, pgno]);
  expect(await database.runJob(repairCollection, { lostDeck: "Deck" })).toBe(true);
  expect(await countCards()).toBe(999);
});
