import { ensurePackages, run } from "./ensureTools.mjs";

// Everything from a fresh clone to the running app: packages, build, server.
ensurePackages();
if (!run("npx", ["--no-install", "vite", "build", "--logLevel=warn"])) process.exit(1);
await import("./serve.mjs");
