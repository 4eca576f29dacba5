import { readFrom, type SyncFile } from "../../../platform/SyncFile";
import type { SqliteConnection } from "../engine/SqliteConnection";
import { pageSize } from "../setup/prepareCollection";
import { contentAt } from "./restoreFileNames";

/** The length of the database header, which begins the first page. */
const headerLength = 100;
/** The part of the header with the user version and the schema's, which increases with each change. */
const identity = { at: 40, length: 24 };
/** In the backup, the number of each page precedes it. */
const copiedSize = 4 + pageSize;

/** Backs up SQLite's schema table, without which it finds no other table. */
export function copySchemaPages(connection: SqliteConnection): Uint8Array<ArrayBuffer> {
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
  // Everything is there twice, which shows whether the backup is damaged or truncated.
  return copy.copyWithin(size, 0, size);
}

/** Whether both backups have the same schema. A damaged one has none. */
export function areSameCopies(one: Uint8Array, other: Uint8Array): boolean {
  return isWhole(one) && areSame(identityIn(one), identityIn(other));
}

/**
 * Finds damage in the schema, where a single wrong bit can make all cards unreadable. If file and backup have
 * the same schema version, any difference between them is damage. If the header with the version is lost, the
 * other pages decide. They must be equal to the backup or empty, since every change of the schema also
 * changes one of them.
 *
 * @param isClear Whether the header is valid.
 * @returns The bytes to write back, by their offset. Empty if the backup is damaged, or has another schema.
 */
export function findSchemaRepairs(
  file: SyncFile,
  copy: Uint8Array<ArrayBuffer>,
  isClear: boolean,
): ReadonlyMap<number, Uint8Array<ArrayBuffer>> {
  const lost = new Map<number, Uint8Array<ArrayBuffer>>();
  if (!isWhole(copy)) return lost;
  for (let at = 0; at < copy.length / 2; at += copiedSize) {
    const page = new DataView(copy.buffer).getUint32(at);
    const from = page === 1 && isClear ? headerLength : 0;
    const place = contentAt + (page - 1) * pageSize + from;
    const right = copy.slice(at + 4 + from, at + copiedSize);
    if (page === 1 && !isClear) clearChanges(right);
    if (!areSame(right, readFrom(file, place, right.length))) lost.set(place, right);
  }
  const isOfFile = isClear
    ? areSame(identityIn(copy), readFrom(file, contentAt + identity.at, identity.length))
    : [...lost.keys()].every((place) => place === contentAt || isEmpty(readFrom(file, place, pageSize)));
  return isOfFile ? lost : new Map();
}

/**
 * Clears what has changed since the backup: change counters, file size and freelist. SQLite then determines
 * the size itself, and uses no free pages. A freelist that has a first page, but a length of 0, tells
 * `readFreelist` that it is lost.
 */
function clearChanges(firstPage: Uint8Array) {
  firstPage.fill(0, 24, identity.at).fill(0, 92, headerLength);
  firstPage[35] = 1;
}

function isWhole(copy: Uint8Array): boolean {
  const half = copy.length / 2;
  return half >= copiedSize && areSame(copy.subarray(0, half), copy.subarray(half));
}

const identityIn = (copy: Uint8Array) => copy.subarray(4 + identity.at, 4 + identity.at + identity.length);

const isEmpty = (page: Uint8Array) => page.every((byte) => byte === 0);

const areSame = (one: Uint8Array, other: Uint8Array) => one.every((byte, at) => byte === other[at]);
