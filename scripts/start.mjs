import { userInfo } from "node:os";
import { resolve } from "node:path";
import { ensurePackages } from "./ensureTools.mjs";
import { foreignFolder } from "./folderOwner.mjs";

// Starts the app from a new clone: installs the packages, builds, and runs the server.
const { ppid } = process;
// If the app was first started as root, other users cannot write to its folders.
for (const folder of [".", "node_modules", "dist", "dist-server", process.env.DATA_FOLDER || "data"]) {
  const problem = foreignFolder(folder);
  if (!problem) continue;
  console.error(`${problem} To change that, run as root: chown -R ${userInfo().username} ${resolve(folder)}`);
  process.exit(1);
}
ensurePackages();
// npm starts this script through a shell, and ending npm only ends that shell. So the server ends when its
// parent process has changed.
if (process.env.npm_command) {
  setInterval(() => process.ppid !== ppid && process.kill(process.pid, "SIGTERM"), 500).unref();
}
await import("./serve.mjs");
