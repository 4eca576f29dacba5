import type { CollectionReader, DatabaseTransaction } from "./engine/AppDatabase";
import { inSeconds } from "./engine/inSeconds";
import type { Statement } from "./engine/TableRow";

/** A picture, sound or video that belongs to the collection. */
export interface StoredMedia {
  readonly fname: string;
  /** SHA-1, in lower-case hexadecimal. */
  readonly csum: string;
  /** In bytes. */
  readonly size: number;
}

/** Enters a file into the list of media, or what it is now in the place of what it was. */
export function storeMediaStatement({ fname, csum, size }: StoredMedia, now: number): Statement {
  return {
    sql: `INSERT INTO media (fname, csum, mtime, dirty, usn, size) VALUES (?, ?, ?, 1, -1, ?)
      ON CONFLICT (fname) DO UPDATE SET csum = excluded.csum, mtime = excluded.mtime, size = excluded.size, dirty = 1`,
    params: [fname, csum, inSeconds(now), size],
  };
}

/** Since the media were last gone through, notes have been deleted: some files may be of no use any more. */
const doubtKey = "media_in_doubt";

export async function doubtMedia(transaction: DatabaseTransaction) {
  await transaction.runStatement(
    "INSERT OR REPLACE INTO config (key, usn, mtime_secs, val) VALUES (?, -1, unixepoch(), x'')",
    [doubtKey],
  );
}

export const isMediaInDoubt = async (reader: CollectionReader): Promise<boolean> =>
  (await reader.runSelect("SELECT 1 FROM config WHERE key = ?", [doubtKey])).length > 0;

/**
 * Nothing names these files any more, and there is no doubt about the others.
 *
 * @param begun When they were looked for, in seconds: what was deleted later is for the next time.
 */
export async function forgetMedia(transaction: DatabaseTransaction, names: readonly string[], begun: number) {
  await transaction.runStatement("DELETE FROM media WHERE fname IN (SELECT value FROM json_each(?))", [
    JSON.stringify(names),
  ]);
  await transaction.runStatement("DELETE FROM config WHERE key = ? AND mtime_secs <= ?", [doubtKey, begun]);
}
