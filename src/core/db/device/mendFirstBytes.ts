import { readFrom, type SyncFile, writeThrough } from "../../../platform/SyncFile";
import { AppLogger } from "../../AppLogger";
import { pageSize } from "../setup/prepareCollection";
import { contentAt } from "./giveNamesBack";

const pageCountAt = 28;
/** So many pages too many harm nobody. */
const few = 100;

/** By their place, the bytes that every collection has there, whatever it holds. */
const known: readonly [at: number, bytes: readonly number[]][] = [
  [0, [...new TextEncoder().encode("SQLite format 3\0")]],
  // The size of a page, that there is a log beside the file, and how full a page may get.
  [16, [pageSize >> 8, 0, 2, 2, 0, 64, 32, 32]],
  // The format of tables, no wishes of this file's own, texts in UTF-8, and a version below 256.
  [44, [0, 0, 0, 4, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 1, 0, 0, 0]],
  // More that nobody has asked for, and room for what SQLite may need one day.
  [64, Array(28).fill(0)],
];

/**
 * SQLite opens no collection whose first bytes make no sense to it, though all that the learner has stands behind them. Only
 * what is known for sure is put right: where more than one of these bytes is another, the file is left as it is.
 *
 * @returns Whether they make sense now.
 */
export function mendFirstBytes(file: SyncFile): boolean {
  const bytes = readFrom(file, contentAt, 100);
  const [wrong, another] = known.flatMap(([from, right]) =>
    right.map((byte, index) => ({ at: from + index, byte })).filter(({ at, byte }) => bytes[at] !== byte),
  );
  if (another) return false;
  if (wrong) writeThrough(file, Uint8Array.of(wrong.byte), contentAt + wrong.at);
  return true;
}

/** Where a file has other pages than it says, SQLite refuses it, too. */
export function mendLength(file: SyncFile) {
  const stated = new DataView(readFrom(file, contentAt + pageCountAt, 4).buffer).getUint32(0);
  const present = Math.floor((file.getSize() - contentAt) / pageSize);
  const missing = stated - present;
  const isOneBit = (missing & (missing - 1)) === 0;
  if (missing < 0 || (isOneBit && missing > few) || missing > present + few) {
    // SQLite would take the last ones for free. What the log knows better, it says itself.
    const count = new Uint8Array(4);
    new DataView(count.buffer).setUint32(0, present);
    writeThrough(file, count, contentAt + pageCountAt);
  } else if (missing > 0) {
    // The end is lost. With empty pages in its place, the others can be read.
    try {
      file.truncate(contentAt + stated * pageSize);
    } catch (error) {
      // On a full phone, SQLite may have come no further with what stands in the log. There it finds it again.
      AppLogger.warning("[Collection] The end of its file is missing", error);
    }
  }
}
