import { run } from "./ensureTools.mjs";

// Runs the server with the app that was built last. The build has a process of its own, which gives its memory back.
const isBuilt = run("npx", [
  "--no-install",
  "vite",
  "build",
  "--config=server/vite.config.ts",
  "--logLevel=warn",
]);
if (!isBuilt) process.exit(1);
await import("../dist-server/main.js");
