import { readFrom, type SyncFile, writeThrough } from "../../../platform/SyncFile";
import { DatabaseError } from "../engine/DatabaseError";

/** The subfolder in which the SQLite package has its files. */
export const filesName = ".opaque";

/** The header that the package adds to each file. From `contentAt` on, a file is what SQLite has written. */
const header = { flagsAt: 512, digestAt: 516, length: 524 };
export const contentAt = 4096;

/** SQLite's flags for types of files, and the package's flag for a header with a digest. */
const flags = { database: 0x100, log: 0x80000, withDigest: 0x80 };

/**
 * Restores the names in the headers of SQLite's files. If a single bit of a header is wrong, the SQLite
 * package considers the file unused and empties it: the database with everything the learner has, or the
 * write-ahead log with the latest changes. So this has to run before the package does. It overwrites headers
 * in place, which needs no disk space, and the next start can repeat it if it is interrupted.
 *
 * @returns The database file, or `undefined` if there is none or it is empty.
 */
export function restoreFileNames(files: readonly SyncFile[], databaseName: string): SyncFile | undefined {
  const named = new Set(files.map(nameOf));
  const nameless = files.filter((file) => file.getSize() > contentAt && !nameOf(file));
  const [logs, databases] = [nameless.filter(isLog), nameless.filter((file) => !isLog(file))];
  for (const [found, name, flag] of [
    [databases, databaseName, flags.database],
    [logs, `${databaseName}-wal`, flags.log],
  ] as const) {
    const [file, another] = found;
    if (!file || named.has(name)) continue;
    if (another) throw new DatabaseError(`Several files could be ${name}`, "damaged");
    writeThrough(file, headerOf(name, flag | flags.withDigest), 0);
  }
  return files.find((file) => file.getSize() > contentAt && nameOf(file) === databaseName);
}

function nameOf(file: SyncFile): string {
  const bytes = readFrom(file, 0, header.length);
  const end = bytes.indexOf(0);
  const name = new TextDecoder().decode(bytes.subarray(0, end));
  const flags = new DataView(bytes.buffer).getUint32(header.flagsAt);
  const expected = headerOf(name, flags);
  return bytes.every((byte, at) => byte === expected[at]) ? name : "";
}

/** Recognizes a write-ahead log by its first bytes. Their last bit is the byte order. */
export function isLog(file: SyncFile): boolean {
  return (new DataView(readFrom(file, contentAt, 4).buffer).getUint32(0) | 1) === 0x377f0683;
}

function headerOf(name: string, flags: number): Uint8Array<ArrayBuffer> {
  const bytes = new Uint8Array(header.length);
  const numbers = new DataView(bytes.buffer);
  new TextEncoder().encodeInto(name, bytes);
  numbers.setUint32(header.flagsAt, flags);
  let [first, second] = [0xdeadbeef, 0x41c6ce57];
  for (const byte of bytes.subarray(0, header.digestAt)) {
    first = Math.imul(first ^ byte, 2654435761);
    second = Math.imul(second ^ byte, 104729);
  }
  numbers.setUint32(header.digestAt, first, true);
  numbers.setUint32(header.digestAt + 4, second, true);
  return bytes;
}
