import { closeSync, existsSync, openSync } from "node:fs";
import { userInfo } from "node:os";
import { join, resolve } from "node:path";
import { areBuildsCurrent, replaceBuilds } from "./ensureBuilt.mjs";
import {
  arePackagesCurrent,
  deleteTemporaryFolders,
  lastPackages,
  replaceFolder,
  run,
} from "./ensureTools.mjs";
import { describeForeignOwner } from "./folderOwner.mjs";

// Starts the app from a new clone: installs the packages, builds, and runs the server.
const { ppid } = process;
const data = process.env.DATA_FOLDER || "data";
// After a start as root, other users cannot write to its files. Each server creates "in-use" again.
const problem = [".", "node_modules", "dist", "dist-server", data, join(data, "in-use")]
  .map((path) => describeForeignOwner(path))
  .find(Boolean);
if (problem) {
  const paths = [".", data].map((path) => resolve(path)).join(" ");
  console.error(`${problem} To change that, run as root: chown -R ${userInfo().username} ${paths}`);
  process.exit(1);
}
// Several servers may run in this folder, and only one at a time can update it. `flock` locks the open folder for
// this process, whose end also unlocks it.
const lock = openSync(".");
run("flock", ["3"], { stdio: ["ignore", "inherit", "inherit", lock] });
replaceBuilds();
// In a separate process: if an update fails or crashes, this one starts the last version.
if (!(arePackagesCurrent() && areBuildsCurrent()) && !run(process.execPath, ["scripts/update.mjs"])) {
  const step = arePackagesCurrent() ? "built" : "installed";
  // Deletes the new packages: on a full disk, the server needs the space, and npm has silently damaged them.
  if (existsSync(lastPackages)) replaceFolder("node_modules", lastPackages);
  deleteTemporaryFolders();
  if (!existsSync("dist-server")) process.exit(1);
  console.error(
    `The new version could not be ${step}, so the last one that worked starts instead. Restart to try again.`,
  );
}
closeSync(lock);
// npm starts this script through a shell, and ending npm only ends that shell. So the server ends when its
// parent process has changed.
if (process.env.npm_command) {
  setInterval(() => process.ppid !== ppid && process.kill(process.pid, "SIGTERM"), 500).unref();
}
await import("../dist-server/main.js");
