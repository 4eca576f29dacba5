import { chmodSync, mkdirSync, statSync } from "node:fs";

/** Creates a folder that other users of this machine cannot read, or restricts an existing one. */
export function privateFolder(folder: string) {
  try {
    mkdirSync(folder, { recursive: true, mode: 0o700 });
  } catch (error) {
    throw new Error(
      `DATA_FOLDER must be a folder that exists or can be created: ${(error as Error).message}`,
    );
  }
  if ((statSync(folder).mode & 0o077) === 0 || process.platform === "win32") return;
  try {
    chmodSync(folder, 0o700);
  } catch (error) {
    // For example on a volume of another user. The server works all the same.
    console.error(
      `Other users of this machine may be able to read the folder "${folder}", because its permissions cannot be changed: ${(error as Error).message}`,
    );
  }
}
