import { openAsBlob } from "node:fs";

/** Returns a file, or `undefined` if it does not exist. The content is read while it is sent. */
export async function fileIfThere(path: string): Promise<Blob | undefined> {
  try {
    // For a missing file, `openAsBlob` throws at once instead of returning a rejected promise.
    return await openAsBlob(path);
  } catch {
    return undefined;
  }
}
