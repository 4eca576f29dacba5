import { randomBytes } from "node:crypto";
import {
  closeSync,
  fsyncSync,
  linkSync,
  openSync,
  readFileSync,
  renameSync,
  rmSync,
  writeSync,
} from "node:fs";
import { join } from "node:path";
import { privateFolder } from "./privateFolder.ts";

/** Returns a secret of this installation. It is generated on first use, and stored in the data folder. */
export function readSecret(dataFolder: string, name: string): string {
  const file = join(dataFolder, `${name}.secret`);
  privateFolder(dataFolder);
  const existing = readIfThere(file);
  if (existing) return existing;
  // Written to a temporary file first: other processes, or a start after a power cut, find all or nothing.
  const temporary = `${file}.${process.pid}`;
  const descriptor = openSync(temporary, "w", 0o600);
  writeSync(descriptor, randomBytes(15).toString("hex"));
  fsyncSync(descriptor);
  closeSync(descriptor);
  try {
    // Replaces an empty file. Otherwise, a secret that another process has just created is kept and used.
    if (existing === "") renameSync(temporary, file);
    else linkSync(temporary, file);
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== "EEXIST") throw error;
  } finally {
    rmSync(temporary, { force: true });
  }
  return readSecret(dataFolder, name);
}

/** `undefined` if there is no such file. */
function readIfThere(file: string): string | undefined {
  try {
    return readFileSync(file, "utf8").trim();
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === "ENOENT") return undefined;
    throw error;
  }
}
