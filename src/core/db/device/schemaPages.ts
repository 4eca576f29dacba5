import { readFrom, type SyncFile } from "../../../platform/SyncFile";
import type { SqliteConnection } from "../engine/SqliteConnection";
import { pageSize } from "../setup/prepareCollection";
import { contentAt } from "./restoreFileNames";

/** The length of the database header, which begins the first page. */
const headerLength = 100;
/** The part of the header with the user version and the schema's, which increases with each change. */
const identity = { at: 40, length: 24 };
/** In the backup, the number of each page precedes it. */
const entrySize = 4 + pageSize;

/** Backs up SQLite's schema table, without which it finds no other table. */
export function backUpSchema(connection: SqliteConnection): Uint8Array<ArrayBuffer> {
  const pages = connection.rows<{ page: number; data: Uint8Array }>(
    `SELECT pageno AS page, data FROM dbstat JOIN sqlite_dbpage ON pgno = pageno
     WHERE name = 'sqlite_schema' ORDER BY pageno`,
  );
  const size = pages.length * entrySize;
  const backup = new Uint8Array(2 * size);
  for (const [index, { page, data }] of pages.entries()) {
    new DataView(backup.buffer).setUint32(index * entrySize, page);
    backup.set(data, index * entrySize + 4);
  }
  // Everything is there twice, which shows whether the backup is damaged or truncated.
  return backup.copyWithin(size, 0, size);
}

/** Whether both backups have the same schema. A damaged one has none. */
export function haveSameSchema(one: Uint8Array, other: Uint8Array): boolean {
  return isWhole(one) && areSame(identityIn(one), identityIn(other));
}

/**
 * Finds damage in the schema, where a single wrong bit can make all cards unreadable. If file and backup have
 * the same schema version, any difference between them is damage. If the header with the version is lost, the
 * other pages decide. They must be equal to the backup or empty, since every change of the schema also
 * changes one of them.
 *
 * @returns The bytes to write back, by their offset. Empty if the backup is damaged, or has another schema.
 */
export function findSchemaRepairs(
  file: SyncFile,
  backup: Uint8Array<ArrayBuffer>,
  hasValidHeader: boolean,
): ReadonlyMap<number, Uint8Array<ArrayBuffer>> {
  const repairs = new Map<number, Uint8Array<ArrayBuffer>>();
  if (!isWhole(backup)) return repairs;
  for (let at = 0; at < backup.length / 2; at += entrySize) {
    const page = new DataView(backup.buffer).getUint32(at);
    const from = page === 1 && hasValidHeader ? headerLength : 0;
    const place = contentAt + (page - 1) * pageSize + from;
    const expected = backup.slice(at + 4 + from, at + entrySize);
    if (page === 1 && !hasValidHeader) clearChanges(expected);
    if (!areSame(expected, readFrom(file, place, expected.length))) repairs.set(place, expected);
  }
  const isSameSchema = hasValidHeader
    ? areSame(identityIn(backup), readFrom(file, contentAt + identity.at, identity.length))
    : [...repairs.keys()].every((place) => place === contentAt || isEmpty(readFrom(file, place, pageSize)));
  return isSameSchema ? repairs : new Map();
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

function isWhole(backup: Uint8Array): boolean {
  const half = backup.length / 2;
  return half >= entrySize && areSame(backup.subarray(0, half), backup.subarray(half));
}

const identityIn = (backup: Uint8Array) =>
  backup.subarray(4 + identity.at, 4 + identity.at + identity.length);

const isEmpty = (page: Uint8Array) => page.every((byte) => byte === 0);

const areSame = (one: Uint8Array, other: Uint8Array) => one.every((byte, at) => byte === other[at]);
