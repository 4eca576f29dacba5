import { readFrom, type SyncFile } from "../../../platform/SyncFile";
import type { SqliteConnection } from "../engine/SqliteConnection";
import { pageSize } from "../setup/prepareCollection";
import { contentAt } from "./giveNamesBack";

/** So many bytes of the first page are about the file. */
const firstBytes = 100;
/** Among them are a number that changes whenever the list does, and the version of the tables. */
const identity = { at: 40, length: 24 };
/** In the copy, each page has its own number before it. */
const copiedSize = 4 + pageSize;

/** SQLite's own list of the tables, without which it finds nothing. */
export function copyTableList(connection: SqliteConnection): Uint8Array<ArrayBuffer> {
  const pages = connection.rows<{ page: number; data: Uint8Array }>(
    `SELECT pageno AS page, data FROM dbstat JOIN sqlite_dbpage ON pgno = pageno
     WHERE name = 'sqlite_schema' ORDER BY pageno`,
  );
  const size = pages.length * copiedSize;
  const copy = new Uint8Array(2 * size);
  for (const [index, { page, data }] of pages.entries()) {
    new DataView(copy.buffer).setUint32(index * copiedSize, page);
    copy.set(data, index * copiedSize + 4);
  }
  // Twice, one after the other: so it shows when the copy is damaged, or was cut short.
  return copy.copyWithin(size, 0, size);
}

/** Whether they are of the same list. A damaged one is of none. */
export function areSameCopies(one: Uint8Array, other: Uint8Array): boolean {
  return isWhole(one) && areSame(identityIn(one), identityIn(other));
}

/**
 * One wrong bit in the list, and no card can be read. What differs though the number is the same, SQLite has not written. Where
 * the first bytes are lost, and the number with them, the other pages tell: whatever changes the list changes one of those too.
 * One that is empty is lost as well.
 *
 * @param isClear Whether the first bytes make sense.
 * @returns What belongs into the file, by its place. Nothing where the copy is damaged, or of another list.
 */
export function findTableList(
  file: SyncFile,
  copy: Uint8Array<ArrayBuffer>,
  isClear: boolean,
): ReadonlyMap<number, Uint8Array<ArrayBuffer>> {
  const lost = new Map<number, Uint8Array<ArrayBuffer>>();
  if (!isWhole(copy)) return lost;
  for (let at = 0; at < copy.length / 2; at += copiedSize) {
    const page = new DataView(copy.buffer).getUint32(at);
    const from = page === 1 && isClear ? firstBytes : 0;
    const place = contentAt + (page - 1) * pageSize + from;
    const right = copy.slice(at + 4 + from, at + copiedSize);
    if (page === 1 && !isClear) forgetChanges(right);
    if (!areSame(right, readFrom(file, place, right.length))) lost.set(place, right);
  }
  const isOfFile = isClear
    ? areSame(identityIn(copy), readFrom(file, contentAt + identity.at, identity.length))
    : [...lost.keys()].every((place) => place === contentAt || isEmpty(readFrom(file, place, pageSize)));
  return isOfFile ? lost : new Map();
}

/**
 * How often the file has changed, its size and its free pages are other ones by now. Without them, SQLite looks for the size
 * itself and takes no page for free. That their list begins, and has none, says that it is lost (`findFreePages`).
 */
function forgetChanges(firstPage: Uint8Array) {
  firstPage.fill(0, 24, identity.at).fill(0, 92, firstBytes);
  firstPage[35] = 1;
}

function isWhole(copy: Uint8Array): boolean {
  const half = copy.length / 2;
  return half >= copiedSize && areSame(copy.subarray(0, half), copy.subarray(half));
}

const identityIn = (copy: Uint8Array) => copy.subarray(4 + identity.at, 4 + identity.at + identity.length);

const isEmpty = (page: Uint8Array) => page.every((byte) => byte === 0);

const areSame = (one: Uint8Array, other: Uint8Array) => one.every((byte, at) => byte === other[at]);
