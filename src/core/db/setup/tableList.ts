import type { SyncFile } from "../../../platform/SyncFile";
import type { SqliteConnection } from "../engine/SqliteConnection";
import { read } from "./giveNamesBack";
import { pageSize, put } from "./mendFirstBytes";

/** So many bytes of the first page are about the file. Among them is a number that changes whenever the list does. */
const firstBytes = 100;
const numberAt = 40;
/** In the copy, each page has its own number before it. */
const copiedSize = 4 + pageSize;

/** Of SQLite's own list of the tables, without which it finds nothing. */
export function copyTableList(connection: SqliteConnection, into: SyncFile) {
  // A list that stands only in the log can be lost with its end. The next one would have the same number.
  connection.run("PRAGMA wal_checkpoint");
  const pages = connection.rows<{ page: number; data: Uint8Array }>(
    `SELECT pageno AS page, data FROM dbstat JOIN sqlite_dbpage ON pgno = pageno
     WHERE name = 'sqlite_schema' ORDER BY pageno`,
  );
  const list = new Uint8Array(pages.length * copiedSize);
  for (const [index, { page, data }] of pages.entries()) {
    new DataView(list.buffer).setUint32(index * copiedSize, page);
    list.set(data, index * copiedSize + 4);
  }
  into.truncate(0);
  // Twice, one after the other: so it shows when the copy is damaged, or was cut short.
  for (const at of [0, list.length]) put(into, at, list);
}

/** The number of the list, which is never 0, unless the copy is damaged. */
export function copiedNumber(copy: Uint8Array<ArrayBuffer>): number {
  const half = copy.length / 2;
  const isWhole = half >= copiedSize && areSame(copy.subarray(0, half), copy.subarray(half));
  return isWhole ? new DataView(copy.buffer).getUint32(4 + numberAt) : 0;
}

/** One wrong bit in the list, and no card can be read. What differs though the number is the same, SQLite has not written. */
export function mendTableList(file: SyncFile, start: number, copy: Uint8Array<ArrayBuffer>) {
  const number = copiedNumber(copy);
  if (!number || new DataView(read(file, start + numberAt, 4).buffer).getUint32(0) !== number) return;
  for (let at = 0; at < copy.length / 2; at += copiedSize) {
    const page = new DataView(copy.buffer).getUint32(at);
    const from = page === 1 ? firstBytes : 0;
    const place = start + (page - 1) * pageSize + from;
    const right = copy.subarray(at + 4 + from, at + copiedSize);
    if (!areSame(right, read(file, place, right.length))) put(file, place, right);
  }
}

const areSame = (one: Uint8Array, other: Uint8Array) => one.every((byte, at) => byte === other[at]);
