import { spawnSync } from "node:child_process";
import { existsSync, readFileSync } from "node:fs";
import { createRequire } from "node:module";
import { delimiter, join } from "node:path";

export function run(command, args, options = {}) {
  return spawnSync(command, args, { stdio: "inherit", ...options }).status === 0;
}

/** Installs the packages of the lock file, unless these versions are installed already. */
export function ensurePackages() {
  const minVersion = JSON.parse(readFileSync("package.json", "utf8")).engines.node.replace(">=", "");
  const { node } = process.versions;
  if (node.localeCompare(minVersion, "en", { numeric: true }) < 0) {
    console.error(`Node ${node} is too old. Install ${minVersion} or newer.`);
    process.exit(1);
  }
  const installed = "node_modules/.package-lock.json";
  const versions = (file) =>
    JSON.stringify(
      Object.entries(JSON.parse(readFileSync(file, "utf8")).packages)
        .filter(([path, { optional }]) => path && !optional)
        .map(([path, { version }]) => [path, version])
        .sort(),
    );
  if (existsSync(installed) && versions(installed) === versions("package-lock.json")) return;
  console.log("Installing packages …");
  if (!run("npm", ["ci", "--no-audit", "--no-fund"])) process.exit(1);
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
