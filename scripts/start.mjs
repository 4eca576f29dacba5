import { existsSync } from "node:fs";
import { userInfo } from "node:os";
import { resolve } from "node:path";
import { areBuildsCurrent, replaceBuilds } from "./ensureBuilt.mjs";
import {
  arePackagesCurrent,
  deleteTemporaryFolders,
  lastPackages,
  replaceFolder,
  run,
} from "./ensureTools.mjs";
import { foreignFolder } from "./folderOwner.mjs";

// Starts the app from a new clone: installs the packages, builds, and runs the server.
const { ppid } = process;
// If the app was first started as root, other users cannot write to its folders.
const folders = [".", "node_modules", "dist", "dist-server", process.env.DATA_FOLDER || "data"];
for (const folder of folders) {
  const problem = foreignFolder(folder);
  if (!problem) continue;
  console.error(`${problem} To change that, run as root: chown -R ${userInfo().username} ${resolve(folder)}`);
  process.exit(1);
}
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
// npm starts this script through a shell, and ending npm only ends that shell. So the server ends when its
// parent process has changed.
if (process.env.npm_command) {
  setInterval(() => process.ppid !== ppid && process.kill(process.pid, "SIGTERM"), 500).unref();
}
await import("../dist-server/main.js");
