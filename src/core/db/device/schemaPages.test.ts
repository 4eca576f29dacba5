import { expect, it } from "vitest";
import type { SyncFile } from "../../../platform/SyncFile";
import { openInMemory } from "../setup/openTestCollection";
import { prepareCollection } from "../setup/prepareCollection";
import { readFreelist } from "./freelist";
import { repairHeader } from "./repairHeader";
import { backUpSchema, findSchemaRepairs } from "./schemaPages";

const [start, pageSize] = [4096, 8192];
const connection = await openInMemory();
prepareCollection(connection, { now: Date.now() });
connection.run("INSERT INTO tags (tag, usn, config) VALUES ('large', -1, hex(zeroblob(50000)))");
connection.run("DELETE FROM tags");
function collection() {
  const file = connection.sqlite.capi.sqlite3_js_db_export(connection.raw);
  // Unlike this database in memory, a collection has a write-ahead log, which these two bytes say.
  file.set([2, 2], 18);
  return file;
}
const whole = collection();
const backup = backUpSchema(connection);
const pages = connection
  .rows<{ page: number }>("SELECT pageno AS page FROM dbstat WHERE name = 'sqlite_schema'")
  .map(({ page }) => page);

/** Returns a damaged database after the repair. */
function repaired(damaged: Uint8Array, from = backup): Uint8Array {
  const content = new Uint8Array(start + damaged.length);
  content.set(damaged, start);
  const file = {
    read(into: Uint8Array, { at }: { at: number }) {
      into.set(content.subarray(at, at + into.length));
      return into.length;
    },
    write(bytes: Uint8Array, { at }: { at: number }) {
      content.set(bytes, at);
      return bytes.length;
    },
    getSize: () => content.length,
    flush() {},
  } as SyncFile;
  for (const [place, bytes] of findSchemaRepairs(file, from, repairHeader(file))) content.set(bytes, place);
  return content.subarray(start);
}

const areSame = (one: Uint8Array, other: Uint8Array) => Buffer.compare(one, other) === 0;

it("restores the schema, wherever it is damaged", () => {
  expect(pages.length).toBeGreaterThan(2);
  for (const page of pages)
    for (const length of [1, 512, pageSize])
      for (let at = 0; at < pageSize; at += Math.max(length, 100)) {
        const from = (page - 1) * pageSize + at;
        const damaged = whole.slice();
        for (let byte = Math.max(from, 100); byte < from + length; byte += 1) damaged[byte]! ^= 1;
        expect(areSame(repaired(damaged), whole), `${length} bytes from ${at} in page ${page}`).toBe(true);
      }
});

it.each([
  [100, [1]],
  [4096, [1]],
  [pageSize, [1]],
  [pageSize, pages],
])("restores the schema if the first %i bytes of the pages %j are lost", async (length, lost) => {
  const damaged = whole.slice();
  for (const page of lost) damaged.fill(0, (page - 1) * pageSize, (page - 1) * pageSize + length);
  const opened = await openInMemory(repaired(damaged));
  const tables = "SELECT * FROM sqlite_schema";
  expect(opened.rows(tables)).toEqual(connection.rows(tables));
  expect(opened.rows("PRAGMA user_version")).toEqual(connection.rows("PRAGMA user_version"));
  // The freelist is lost as well. `readFreelist` has to notice that, so that it is rebuilt.
  expect(readFreelist(connection)?.size).toBeGreaterThan(0);
  expect(readFreelist(opened)).toBeUndefined();
});

it("changes nothing if the backup is damaged or truncated", () => {
  const damaged = whole.slice().fill(0, 0, 4096);
  for (const place of [3, 44, 5000]) {
    const damagedBackup = backup.slice();
    damagedBackup[place]! ^= 1;
    expect(areSame(repaired(damaged, damagedBackup), damaged)).toBe(true);
  }
  for (const length of [0, 1, 9001, backup.length / 2, backup.length - 1])
    expect(areSame(repaired(damaged, backup.slice(0, length)), damaged)).toBe(true);
  expect(areSame(repaired(damaged, new Uint8Array(backup.length)), damaged)).toBe(true);
});

it.each([
  "VACUUM",
  "CREATE TABLE another (id)",
  "ALTER TABLE decks ADD COLUMN another TEXT",
  "DROP INDEX notes_mod",
])("changes nothing if the schema is newer than the backup: %s", (change) => {
  const before = backUpSchema(connection);
  connection.run(change);
  const later = collection();
  // Damages nothing, the entry of one table, or the schema's version with everything around it.
  for (const [from, to] of [
    [0, 0],
    [pageSize - 6, pageSize],
    [0, 4096],
    [0, pageSize],
  ]) {
    const damaged = later.slice().fill(0, from, to);
    expect(areSame(repaired(damaged, before), damaged), `${from} to ${to}`).toBe(true);
  }
});
