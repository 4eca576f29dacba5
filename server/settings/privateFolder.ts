import { chmodSync, mkdirSync, statSync } from "node:fs";

/** Makes a folder that no other user of the machine can look into, or takes an older one away from them. */
export function privateFolder(folder: string) {
  try {
    mkdirSync(folder, { recursive: true, mode: 0o700 });
  } catch (error) {
    throw new Error(
      `DATA_FOLDER must name a folder that is there or can be made: ${(error as Error).message}`,
    );
  }
  if ((statSync(folder).mode & 0o077) === 0 || process.platform === "win32") return;
  try {
    chmodSync(folder, 0o700);
  } catch (error) {
    // Such as on a volume that belongs to somebody else. The server runs all the same.
    console.error(`Other users of this machine may read the folder "${folder}": ${(error as Error).message}`);
  }
}
