import { readdirSync, statSync } from "node:fs";
import { join } from "node:path";

const filesIn = (folder) => readdirSync(folder, { recursive: true }).map((file) => join(folder, file));

/**
 * Minutes from the beginning of 2026 to the last change of what the app is built from. So a later version has a higher
 * number, and one that is only built again, as at each start of the server, has the same.
 */
export function buildNumber() {
  const files = ["index.html", "package-lock.json", "vite.config.ts", ...["src", "public"].flatMap(filesIn)];
  const last = Math.max(...files.map((file) => statSync(file).mtimeMs));
  return Math.floor((last - Date.UTC(2026, 0, 1)) / 60_000);
}
