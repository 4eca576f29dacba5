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

/** A secret of this installation, made when it is first needed and kept in a file of the data folder. */
export function readSecret(dataFolder: string, name: string): string {
  const file = join(dataFolder, `${name}.secret`);
  privateFolder(dataFolder);
  const known = readIfThere(file);
  if (known) return known;
  // Written aside first: whoever looks meanwhile, or after a power cut, finds the whole of it or nothing.
  const aside = `${file}.${process.pid}`;
  const descriptor = openSync(aside, "w", 0o600);
  writeSync(descriptor, randomBytes(15).toString("hex"));
  fsyncSync(descriptor);
  closeSync(descriptor);
  try {
    // An empty file gives way. One that somebody else just made does not.
    if (known === "") renameSync(aside, file);
    else linkSync(aside, file);
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== "EEXIST") throw error;
  } finally {
    rmSync(aside, { force: true });
  }
  return readSecret(dataFolder, name);
}

/** Nothing where there is no such file. */
function readIfThere(file: string): string | undefined {
  try {
    return readFileSync(file, "utf8").trim();
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === "ENOENT") return undefined;
    throw error;
  }
}
