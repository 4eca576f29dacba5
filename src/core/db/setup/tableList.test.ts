import { expect, it } from "vitest";
import type { SyncFile } from "../../../platform/SyncFile";
import { openInMemory } from "./openTestCollection";
import { prepareCollection } from "./prepareCollection";
import { copyTableList, mendTableList } from "./tableList";

const [start, pageSize] = [4096, 8192];
const connection = await openInMemory();
prepareCollection(connection, { now: Date.now() });
const collection = () => connection.sqlite.capi.sqlite3_js_db_export(connection.raw);
const whole = collection();
const copy = changed(new Uint8Array(), (file) => copyTableList(connection, file));
const pages = connection
  .rows<{ page: number }>("SELECT pageno AS page FROM dbstat WHERE name = 'sqlite_schema'")
  .map(({ page }) => page);

function changed(before: Uint8Array, change: (file: SyncFile) => void): Uint8Array<ArrayBuffer> {
  let content = new Uint8Array(before);
  const resize = (size: number) => {
    const next = new Uint8Array(size);
    next.set(content.subarray(0, size));
    content = next;
  };
  change({
    read(into, { at }) {
      into.set(content.subarray(at, at + into.length));
      return into.length;
    },
    write(bytes, { at }) {
      if (at + bytes.length > content.length) resize(at + bytes.length);
      content.set(bytes, at);
      return bytes.length;
    },
    getSize: () => content.length,
    truncate: resize,
    flush() {},
    close() {},
  });
  return content;
}

/** What becomes of the collection when it opens. */
function mended(damaged: Uint8Array, from = copy): Uint8Array {
  const before = new Uint8Array(start + damaged.length);
  before.set(damaged, start);
  return changed(before, (file) => mendTableList(file, start, from)).subarray(start);
}

const areSame = (one: Uint8Array, other: Uint8Array) => Buffer.compare(one, other) === 0;

it("gives a collection its list of tables back, wherever that is damaged", () => {
  expect(pages.length).toBeGreaterThan(2);
  for (const page of pages)
    for (const length of [1, 512, pageSize])
      for (let at = 0; at < pageSize; at += Math.max(length, 100)) {
        const from = (page - 1) * pageSize + at;
        const damaged = whole.slice();
        for (let byte = Math.max(from, 100); byte < from + length; byte += 1) damaged[byte]! ^= 1;
        expect(areSame(mended(damaged), whole), `${length} bytes from ${at} in page ${page}`).toBe(true);
      }
});

it("leaves a list alone that has changed since, and any where the copy is damaged or cut short", () => {
  for (const place of [3, 44, 5000]) {
    const damagedCopy = copy.slice();
    damagedCopy[place]! ^= 1;
    expect(areSame(mended(whole, damagedCopy), whole)).toBe(true);
  }
  for (const length of [0, 1, 9001, copy.length / 2, copy.length - 1])
    expect(areSame(mended(whole, copy.slice(0, length)), whole)).toBe(true);
  expect(areSame(mended(whole, new Uint8Array(copy.length)), whole)).toBe(true);
  connection.run("CREATE TABLE another (id)");
  const later = collection();
  expect(areSame(mended(later), later)).toBe(true);
});
