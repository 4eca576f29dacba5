import type { CollectionReader, DatabaseTransaction } from "./engine/AppDatabase";
import { inSeconds } from "./engine/inSeconds";
import type { Statement } from "./engine/TableRow";

/** A picture, sound or video of the collection. */
export interface StoredMedia {
  readonly fname: string;
  /** SHA-1, in lower-case hexadecimal. */
  readonly csum: string;
  /** In bytes. */
  readonly size: number;
}

/** Adds a file to the table `media`, or updates its row. */
export function storeMediaStatement({ fname, csum, size }: StoredMedia, now: number): Statement {
  return {
    sql: `INSERT INTO media (fname, csum, mtime, dirty, usn, size) VALUES (?, ?, ?, 1, -1, ?)
      ON CONFLICT (fname) DO UPDATE SET csum = excluded.csum, mtime = excluded.mtime, size = excluded.size, dirty = 1`,
    params: [fname, csum, inSeconds(now), size],
  };
}

/** This key is set in `config` if notes were deleted since the last cleanup: some files may be unused. */
const cleanupKey = "media_in_doubt";

export async function requestMediaCleanup(transaction: DatabaseTransaction) {
  await transaction.runStatement(
    "INSERT OR REPLACE INTO config (key, usn, mtime_secs, val) VALUES (?, -1, unixepoch(), x'')",
    [cleanupKey],
  );
}

export const needsMediaCleanup = async (reader: CollectionReader): Promise<boolean> =>
  (await reader.runSelect("SELECT 1 FROM config WHERE key = ?", [cleanupKey])).length > 0;

/**
 * Deletes the rows of unused files, and the request for a cleanup.
 *
 * @param startedAt When the cleanup started, in epoch seconds. A later request stays for the next one.
 */
export async function deleteMediaRows(
  transaction: DatabaseTransaction,
  names: readonly string[],
  startedAt: number,
) {
  await transaction.runStatement("DELETE FROM media WHERE fname IN (SELECT value FROM json_each(?))", [
    JSON.stringify(names),
  ]);
  await transaction.runStatement("DELETE FROM config WHERE key = ? AND mtime_secs <= ?", [
    cleanupKey,
    startedAt,
  ]);
}
