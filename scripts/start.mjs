import { ensurePackages, run } from "./ensureTools.mjs";

// Everything from a fresh clone to the running app: packages, build, server.
const { ppid } = process;
ensurePackages();
if (!run("npx", ["--no-install", "vite", "build", "--logLevel=warn"])) process.exit(1);
// npm starts us through a shell. Whoever ends npm ends only that, and means the server.
if (process.env.npm_command) {
  setInterval(() => process.ppid !== ppid && process.kill(process.pid, "SIGTERM"), 500).unref();
}
await import("./serve.mjs");
