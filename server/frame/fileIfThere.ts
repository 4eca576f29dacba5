import { openAsBlob } from "node:fs";

/** A file as it lies on the disk, read as it is sent. */
export async function fileIfThere(path: string): Promise<Blob | undefined> {
  try {
    // Where there is none, this throws before it gives a promise.
    return await openAsBlob(path);
  } catch {
    return undefined;
  }
}
