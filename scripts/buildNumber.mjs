import { execFileSync } from "node:child_process";
import { readdirSync, statSync } from "node:fs";
import { join } from "node:path";

/** The files that the app is built from. */
const sources = ["index.html", "package-lock.json", "vite.config.ts", "src", "public"];

/**
 * Minutes from the start of 2026 to the last change of the app. Later versions have higher numbers, and
 * another build of the same version, even from a new clone, has the same one.
 */
export const buildNumber = () =>
  Math.floor(((readCommitTime() ?? readFileTime()) - Date.UTC(2026, 0, 1)) / 60_000);

/** Returns `undefined` without git, or if git does not know these files. */
function readCommitTime() {
  try {
    const stdio = ["ignore", "pipe", "ignore"];
    // Otherwise, git refuses a folder of another user, for example if root starts the server once.
    const seconds = execFileSync(
      "git",
      ["-c", "safe.directory=*", "log", "-1", "--format=%ct", "--", ...sources],
      { stdio },
    );
    return Number(seconds) * 1000 || undefined;
  } catch {
    return undefined;
  }
}

function readFileTime() {
  const files = sources.flatMap((path) =>
    statSync(path).isDirectory()
      ? readdirSync(path, { recursive: true }).map((file) => join(path, file))
      : [path],
  );
  return Math.max(...files.map((file) => statSync(file).mtimeMs));
}
