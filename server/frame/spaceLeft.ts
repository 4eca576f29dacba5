import { statfs } from "node:fs/promises";

/** What is left on the disk, in bytes. A folder that is not there yet has no trouble. */
export const spaceLeft = (folder: string): Promise<number> =>
  statfs(folder).then(
    ({ bavail, bsize }) => bavail * bsize,
    () => Number.POSITIVE_INFINITY,
  );
