import { spawnSync } from "node:child_process";
import {
  copyFileSync,
  cpSync,
  existsSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
} from "node:fs";
import { createRequire } from "node:module";
import { delimiter, join } from "node:path";

export function run(command, args, options = {}) {
  return spawnSync(command, args, { stdio: "inherit", ...options }).status === 0;
}

/** Returns a new folder for an installation or a build in progress. */
export const createTemporaryFolder = () => mkdtempSync("dist-new-");
/** Skips files that belong to root, or that an interrupted npm still writes. */
export const deleteTemporaryFolders = () => run("sh", ["-c", "rm -rf dist-new-* 2>/dev/null"]);

/** Returns whether the folder was renamed. Those of a container's image, and its volumes, cannot be. */
function tryRename(folder, path) {
  try {
    renameSync(folder, path);
    return true;
  } catch {
    return false;
  }
}

/** Replaces a folder by another one. Only renames them if possible, which also works on a full disk. */
export function replaceFolder(folder, next) {
  if (!existsSync(folder) || tryRename(folder, `dist-new-${folder}-${Date.now()}`))
    return renameSync(next, folder);
  for (const name of readdirSync(folder)) rmSync(join(folder, name), { recursive: true });
  cpSync(next, folder, { recursive: true, verbatimSymlinks: true });
  rmSync(next, { recursive: true });
}

/** The packages of the last server during an update. Node looks here first, so it can run at any time. */
export const lastPackages = "dist-server/node_modules";

/** Whether the installed packages have the versions of the lock file. */
export function arePackagesCurrent() {
  const versions = (file) =>
    JSON.stringify(
      Object.entries(JSON.parse(readFileSync(file, "utf8")).packages)
        .filter(([path, { optional }]) => path && !optional)
        .map(([path, { version }]) => [path, version])
        .sort(),
    );
  try {
    return versions("node_modules/.package-lock.json") === versions("package-lock.json");
  } catch {
    // Nothing is installed, or a power failure has damaged the file.
    return false;
  }
}

/** Installs the packages of the lock file, unless these versions are installed already. */
export function ensurePackages() {
  const minVersion = JSON.parse(readFileSync("package.json", "utf8")).engines.node.replace(">=", "");
  const { node } = process.versions;
  if (node.localeCompare(minVersion, "en", { numeric: true }) < 0) {
    console.error(`Node ${node} is too old. Install ${minVersion} or newer.`);
    process.exit(1);
  }
  if (arePackagesCurrent()) return;
  console.log("Installing packages …");
  // In a folder of their own, so that the last ones still work if this fails. After Ctrl+C, npm continues for a
  // minute and then deletes what it has installed, while the next start may already install again.
  const folder = createTemporaryFolder();
  for (const file of ["package.json", "package-lock.json", ".npmrc"])
    if (existsSync(file)) copyFileSync(file, join(folder, file));
  // By default, npm retries for minutes without a network, while the server is down. If the registry does not
  // respond at all, npm would wait for hours. What it has downloaded by then is cached for the next try.
  const timeout = existsSync("dist-server") ? 600_000 : undefined;
  // With NODE_ENV=production, npm would leave out the packages that build the app.
  const options = ["--include=dev", "--no-audit", "--no-fund", "--fetch-retry-mintimeout=1000"];
  const isInstalled = run("npm", ["ci", ...options], { cwd: folder, timeout, killSignal: "SIGKILL" });
  if (isInstalled) {
    if (existsSync("node_modules") && existsSync("dist-server") && !existsSync(lastPackages))
      tryRename("node_modules", lastPackages);
    replaceFolder("node_modules", join(folder, "node_modules"));
  }
  deleteTemporaryFolders();
  if (!isInstalled) process.exit(1);
}

const names = ["chromium", "chromium-browser", "google-chrome", "google-chrome-stable"];

/** Finds the browser for the end-to-end tests: the one in $CHROMIUM, one on the PATH, or Playwright's own. */
export function findChromium() {
  if (process.env.CHROMIUM) return process.env.CHROMIUM;
  const onPath = (process.env.PATH ?? "")
    .split(delimiter)
    .flatMap((folder) => names.map((name) => join(folder, name)))
    .find((file) => existsSync(file));
  if (onPath) return onPath;
  try {
    const own = createRequire(import.meta.url)("@playwright/test").chromium.executablePath();
    return existsSync(own) ? own : undefined;
  } catch {
    return undefined;
  }
}

export function ensureChromium() {
  if (findChromium()) return;
  console.log("Installing a Chromium for the tests …");
  const isDebianRoot = process.getuid?.() === 0 && existsSync("/usr/bin/apt-get");
  const env = { ...process.env, DEBIAN_FRONTEND: "noninteractive" };
  if (isDebianRoot) {
    run("apt-get", ["update", "-qq"], { env });
    run("apt-get", ["install", "-y", "-qq", "--no-install-recommends", "chromium"], {
      env,
      stdio: ["ignore", "ignore", "inherit"],
    });
  }
  if (!findChromium()) run("npx", ["playwright", "install", "chromium"]);
  if (!findChromium()) {
    console.error("Chromium was not found. Install it, or set CHROMIUM to its path.");
    process.exit(1);
  }
}
