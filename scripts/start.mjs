import { userInfo } from "node:os";
import { resolve } from "node:path";
import { ensurePackages } from "./ensureTools.mjs";
import { foreignFolder } from "./folderOwner.mjs";

// Everything from a fresh clone to the running app: packages, build, server.
const { ppid } = process;
// Whoever tried it as root first left folders that nobody else may change.
for (const folder of [".", "node_modules", "dist", "dist-server", process.env.DATA_FOLDER || "data"]) {
  const trouble = foreignFolder(folder);
  if (!trouble) continue;
  console.error(`${trouble} As root, "chown -R ${userInfo().username} ${resolve(folder)}" gives it to you.`);
  process.exit(1);
}
ensurePackages();
// npm starts us through a shell. Whoever ends npm ends only that, and means the server.
if (process.env.npm_command) {
  setInterval(() => process.ppid !== ppid && process.kill(process.pid, "SIGTERM"), 500).unref();
}
await import("./serve.mjs");
