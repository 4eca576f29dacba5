import { randomBytes } from "node:crypto";
import { linkSync, mkdirSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { join } from "node:path";

/** A secret of this installation, made when it is first needed and kept in a file of the data folder. */
export function readSecret(dataFolder: string, name: string): string {
  const file = join(dataFolder, `${name}.secret`);
  try {
    return readFileSync(file, "utf8").trim();
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== "ENOENT") throw error;
  }
  mkdirSync(dataFolder, { recursive: true });
  const made = randomBytes(15).toString("hex");
  // Written aside first: whoever looks meanwhile finds the whole of it or nothing.
  const aside = `${file}.${process.pid}`;
  writeFileSync(aside, made, { mode: 0o600 });
  try {
    linkSync(aside, file);
    return made;
  } catch (error) {
    // Somebody else was first.
    if ((error as NodeJS.ErrnoException).code === "EEXIST") return readSecret(dataFolder, name);
    throw error;
  } finally {
    rmSync(aside);
  }
}
