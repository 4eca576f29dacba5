import { createHash } from "node:crypto";
import { existsSync, readdirSync, readFileSync, renameSync, rmSync, statSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { run } from "./ensureTools.mjs";

const builds = {
  app: { folder: "dist", from: ["index.html", "vite.config.ts", "public", "src", "server", "scripts"] },
  server: { folder: "dist-server", from: ["src", "server"], config: "server/vite.config.ts" },
};

/** Builds the app or the server, unless the last build had the same sources and settings. */
export function ensureBuilt(name) {
  const { folder, from, config = "vite.config.ts" } = builds[name];
  const files = digestOf(["package-lock.json", ...from].flatMap(filesIn));
  const mark = join(folder, "built-from");
  // Computed again after the build, since the first one creates the secret that signs the app's requests.
  const origin = () => `${files} ${digestOf(secretFiles(), settings())}`;
  if (existsSync(mark) && readFileSync(mark, "utf8") === origin()) return;

  // In separate processes, which release their memory afterwards.
  if (!run(process.execPath, ["scripts/checkSettings.mjs"])) process.exit(1);
  // Builds into a temporary folder: a running server still serves the old files, and an interrupted build
  // leaves them intact.
  const temporary = `${folder}.new`;
  const build = [
    "vite",
    "build",
    `--config=${config}`,
    `--outDir=${temporary}`,
    "--emptyOutDir",
    "--logLevel=warn",
  ];
  if (!run("npx", ["--no-install", ...build])) process.exit(1);
  writeFileSync(join(temporary, "built-from"), origin());
  rmSync(folder, { recursive: true, force: true });
  renameSync(temporary, folder);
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
