import { readFrom, type SyncFile, writeThrough } from "../../../platform/SyncFile";
import { AppLogger } from "../../AppLogger";
import { pageSize } from "../setup/prepareCollection";
import { contentAt } from "./restoreFileNames";

const pageCountAt = 28;
/** This many additional pages do no harm. */
const maxExtraPages = 100;

/** The bytes of the database header that are the same in every collection, by their offset. */
const fixedBytes: readonly [at: number, bytes: readonly number[]][] = [
  [0, [...new TextEncoder().encode("SQLite format 3\0")]],
  // The page size, a write-ahead log, and how full a page may get.
  [16, [pageSize >> 8, 0, 2, 2, 0, 64, 32, 32]],
  // The schema format, no cache size or vacuum of its own, UTF-8, and a user version below 256.
  [44, [0, 0, 0, 4, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 1, 0, 0, 0]],
  // No incremental vacuum, no application id, and reserved bytes.
  [64, Array(28).fill(0)],
];

/**
 * Repairs a wrong byte in the database header. SQLite refuses to open such a file, although all data is
 * intact. If more than one byte is wrong, the file stays as it is.
 *
 * @returns Whether the header is valid now.
 */
export function repairHeader(file: SyncFile): boolean {
  const bytes = readFrom(file, contentAt, 100);
  const [wrong, another] = fixedBytes.flatMap(([from, right]) =>
    right.map((byte, index) => ({ at: from + index, byte })).filter(({ at, byte }) => bytes[at] !== byte),
  );
  if (another) return false;
  if (wrong) writeThrough(file, Uint8Array.of(wrong.byte), contentAt + wrong.at);
  return true;
}

/** Makes the file's length match the page count in its header. SQLite refuses a file in which they differ. */
export function repairLength(file: SyncFile) {
  const statedCount = new DataView(readFrom(file, contentAt + pageCountAt, 4).buffer).getUint32(0);
  const actualCount = Math.floor((file.getSize() - contentAt) / pageSize);
  const missing = statedCount - actualCount;
  const isWrongBit = (missing & (missing - 1)) === 0;
  if (missing < 0 || (isWrongBit && missing > maxExtraPages) || missing > actualCount + maxExtraPages) {
    // The count is wrong. With one that is too low, SQLite would overwrite the last pages. If the log has a
    // newer count, SQLite uses that.
    const count = new Uint8Array(4);
    new DataView(count.buffer).setUint32(0, actualCount);
    writeThrough(file, count, contentAt + pageCountAt);
  } else if (missing > 0) {
    // The end of the file is lost. With empty pages in its place, SQLite can read the others.
    try {
      file.truncate(contentAt + statedCount * pageSize);
    } catch (error) {
      // The disk is full. SQLite may have stopped while copying these pages from the log, which has them.
      AppLogger.warning("[Collection] The end of the database file is missing", error);
    }
  }
}
