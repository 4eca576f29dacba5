import { createHash } from "node:crypto";
import {
  existsSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmdirSync,
  statSync,
  writeFileSync,
} from "node:fs";
import { join } from "node:path";
import {
  createTemporaryFolder,
  deleteTemporaryFolders,
  lastPackages,
  replaceFolder,
  run,
} from "./ensureTools.mjs";

const builds = {
  dist: { from: ["index.html", "vite.config.ts", "public", "src", "server", "scripts"] },
  "dist-server": { from: ["src", "server"], config: "server/vite.config.ts" },
};
/** For complete builds that are about to replace the last ones. */
const complete = "dist-complete";

const digestOfSources = (folder) => digestOf(["package-lock.json", ...builds[folder].from].flatMap(filesIn));
const digestOfSettings = () => digestOf(secretFiles(), settings());

function isCurrent(folder) {
  const mark = join(folder, "built-from");
  // With `lastPackages`, the server is older than the installed packages.
  if (!existsSync(mark) || existsSync(lastPackages)) return false;
  return readFileSync(mark, "utf8") === `${digestOfSources(folder)} ${digestOfSettings()}`;
}

/** Whether the last builds of app and server had the same sources and settings. */
export const areBuildsCurrent = () => Object.keys(builds).every(isCurrent);

/** Replaces the last builds by complete ones. After a kill or power failure, the next start continues. */
export function replaceBuilds() {
  if (!existsSync(complete)) return;
  for (const folder of readdirSync(complete)) replaceFolder(folder, join(complete, folder));
  deleteTemporaryFolders();
  // Last, so that the next start also continues an interrupted deletion.
  rmdirSync(complete);
}

function build(folder, outDir) {
  const { config = "vite.config.ts" } = builds[folder];
  const sources = digestOfSources(folder);
  // Vite refuses a second build, such as after a killed one that is still ending. Here, each has its own folder.
  const options = [`--config=${config}`, `--outDir=${outDir}`, "--logLevel=warn", "--bypass-lock"];
  if (!run("npx", ["--no-install", "vite", "build", ...options])) return false;
  // The first build creates the secret that signs the app's requests, so the settings are read after it.
  writeFileSync(join(outDir, "built-from"), `${sources} ${digestOfSettings()}`);
  return true;
}

/** Builds the app and the server, unless they are current. */
export function ensureBuilt() {
  replaceBuilds();
  const outdated = Object.keys(builds).filter((folder) => !isCurrent(folder));
  if (outdated.length === 0) return;
  // In separate processes, which release their memory afterwards.
  if (!run(process.execPath, ["scripts/checkSettings.mjs"])) process.exit(1);
  deleteTemporaryFolders();
  // A running server still serves the last builds.
  const temporary = createTemporaryFolder();
  if (!outdated.every((folder) => build(folder, join(temporary, folder)))) process.exit(1);
  // Writes all files to the disk before the last builds are deleted, in case of a power failure.
  run("sync", []);
  renameSync(temporary, complete);
  replaceBuilds();
}

function filesIn(path) {
  if (!statSync(path).isDirectory()) return [path];
  return readdirSync(path, { recursive: true })
    .map((file) => join(path, file))
    .filter((file) => statSync(file).isFile())
    .sort();
}

/** The settings that become part of the app. */
function settings() {
  const names = /^(SERVER_ADDRESS|REGISTRATION_NUMBER|REGISTRY_ADDRESS|SIGNING_\w+)$/;
  return Object.entries(process.env)
    .filter(([name]) => names.test(name))
    .sort();
}

function secretFiles() {
  const file = join(process.env.DATA_FOLDER || "data", "signing.secret");
  return existsSync(file) ? [file] : [];
}

function digestOf(files, more = []) {
  const digest = createHash("sha256").update(JSON.stringify(more));
  for (const file of files) digest.update(`\n${file}\n`).update(readFileSync(file));
  return digest.digest("hex");
}
