import { spawnSync } from "node:child_process";
import { cpSync, mkdirSync, mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, it } from "vitest";

/** Stand-ins for npm and the build. Packages, app and server only contain their version. */
const files = {
  "package.json": `{ "type": "module", "engines": { "node": ">=20" } }`,
  "index.html": "",
  "vite.config.ts": "",
  "scripts/checkSettings.mjs": "",
  "bin/npm": `#!/bin/sh
rm -rf node_modules
[ $OFFLINE ] && exit 1
mkdir node_modules
cp package-lock.json node_modules/version.json
cp package-lock.json node_modules/.package-lock.json`,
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
fs.renameSync = (...given) => (steps-- > 0 ? renameSync(...given) : process.kill(process.pid, "SIGKILL"));
require("node:module").syncBuiltinESMExports();`,
};

it("starts a complete version without a network, whenever an update was killed", { timeout: 120_000 }, () => {
  const folder = mkdtempSync(join(tmpdir(), "quorvale-update-"));
  const write = (name, text) => writeFileSync(join(folder, name), text, { mode: 0o755 });
  const lock = (version) => write("package-lock.json", JSON.stringify({ packages: { app: { version } } }));
  const run = (script, environment) => {
    const env = { ...process.env, PATH: `${join(folder, "bin")}:${process.env.PATH}`, ...environment };
    return spawnSync(process.execPath, [script], { cwd: folder, env, encoding: "utf8" });
  };
  cpSync("scripts", join(folder, "scripts"), { recursive: true });
  for (const name of ["bin", "public", "server", "src"]) mkdirSync(join(folder, name));
  for (const [name, text] of Object.entries(files)) write(name, text);

  const started = new Set();
  for (let steps = 0, isKilled = true; isKilled; steps += 1) {
    lock(1);
    expect(run("scripts/start.mjs").stdout).toContain("1 1 1");
    lock(2);
    isKilled =
      run("scripts/update.mjs", { STEPS: steps, NODE_OPTIONS: "--require=./kill.cjs" }).signal !== null;
    lock(3);
    const [versions] = run("scripts/start.mjs", { OFFLINE: "1" }).stdout.match(/\d \d \d/) ?? [];
    expect(["1 1 1", "2 2 2"], `killed at step ${steps}`).toContain(versions);
    started.add(versions);
  }
  expect(started.size).toBe(2);
  rmSync(folder, { recursive: true });
});
