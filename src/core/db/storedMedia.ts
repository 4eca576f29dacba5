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
