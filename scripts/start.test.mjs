import { spawnSync } from "node:child_process";
import { cpSync, mkdirSync, mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, it, onTestFinished } from "vitest";

/** Stand-ins for npm and the build. Packages, app and server only contain their version. */
const files = {
  "package.json": `{ "type": "module", "engines": { "node": ">=20" } }`,
  "index.html": "",
  "vite.config.ts": "",
  "scripts/checkSettings.mjs": "",
  "bin/npm": `#!/bin/sh
[ $OFFLINE ] && exit 1
[ $INTERRUPTED ] && pwd > $0.interrupted && exit 1
mkdir -p node_modules
cp package-lock.json node_modules/version.json
cp package-lock.json node_modules/.package-lock.json
# An interrupted npm deletes its packages a minute later.
[ ! -e $0.interrupted ] || rm -rf "$(cat $0.interrupted)/node_modules"`,
  "bin/sync": "#!/bin/sh",
  "bin/npx": `#!/bin/sh
[ $OFFLINE ] && exit 1
folder=\${5#*=}
mkdir -p $folder
cp package-lock.json $folder/version.json
cp server/main.js $folder`,
  "server/main.js": `import { createRequire } from "node:module";
const read = createRequire(import.meta.url);
const parts = ["version.json", "./version.json", "../dist/version.json"].map(read);
console.log(parts.map(({ packages }) => packages.app.version).join(" "));`,
  "kill.cjs": `const fs = require("node:fs");
const { renameSync } = fs;
let steps = process.env.STEPS;
fs.renameSync = (...paths) => (steps-- > 0 ? renameSync(...paths) : process.kill(process.pid, "SIGKILL"));
require("node:module").syncBuiltinESMExports();`,
  "two.mjs": `import { spawn } from "node:child_process";
for (let i = 0; i < 2; i += 1) spawn(process.execPath, ["scripts/start.mjs"], { stdio: "inherit" });`,
  "container.cjs": `const fs = require("node:fs");
const { renameSync } = fs;
fs.renameSync = (from, to) => {
  if (["dist", "node_modules"].includes(from)) throw new Error("EXDEV");
  renameSync(from, to);
};
require("node:module").syncBuiltinESMExports();`,
};

function createClone() {
  const folder = mkdtempSync(join(tmpdir(), "quorvale-update-"));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const write = (name, text) => writeFileSync(join(folder, name), text, { mode: 0o755 });
  cpSync("scripts", join(folder, "scripts"), { recursive: true });
  for (const name of ["bin", "public", "server", "src"]) mkdirSync(join(folder, name));
  for (const [name, text] of Object.entries(files)) write(name, text);
  return {
    setVersion: (version) => write("package-lock.json", JSON.stringify({ packages: { app: { version } } })),
    run(script, environment) {
      const env = { ...process.env, PATH: `${join(folder, "bin")}:${process.env.PATH}`, ...environment };
      return spawnSync(process.execPath, [script], { cwd: folder, env, encoding: "utf8" });
    },
  };
}

it("starts a complete version without a network, whenever an update was killed", { timeout: 120_000 }, () => {
  const { setVersion, run } = createClone();
  const startedVersions = new Set();
  for (let steps = 0, isKilled = true; isKilled; steps += 1) {
    setVersion(1);
    expect(run("scripts/start.mjs").stdout).toContain("1 1 1");
    setVersion(2);
    isKilled =
      run("scripts/update.mjs", { STEPS: steps, NODE_OPTIONS: "--require=./kill.cjs" }).signal !== null;
    setVersion(3);
    const [versions] = run("scripts/start.mjs", { OFFLINE: "1" }).stdout.match(/\d \d \d/) ?? [];
    expect(["1 1 1", "2 2 2"], `killed at step ${steps}`).toContain(versions);
    startedVersions.add(versions);
  }
  expect(startedVersions.size).toBe(2);
});

it("starts while an interrupted installation is still ending", () => {
  const { setVersion, run } = createClone();
  setVersion(1);
  run("scripts/start.mjs", { INTERRUPTED: "1" });
  expect(run("scripts/start.mjs").stdout).toContain("1 1 1");
});

it("replaces builds and packages that are part of a container's image, or its volumes", () => {
  const { setVersion, run } = createClone();
  setVersion(1);
  run("scripts/start.mjs");
  setVersion(2);
  expect(run("scripts/start.mjs", { NODE_OPTIONS: "--require=./container.cjs" }).stdout).toContain("2 2 2");
});

// macOS has no `flock`.
it.runIf(process.platform === "linux")("updates once if two servers start in the same folder", () => {
  const { setVersion, run } = createClone();
  setVersion(1);
  run("scripts/start.mjs");
  setVersion(2);
  expect(run("two.mjs").stdout.match(/Installing|\d \d \d/g)).toEqual(["Installing", "2 2 2", "2 2 2"]);
});
