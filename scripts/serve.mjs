import { buildServer } from "./ensureTools.mjs";

// Runs the server with the app that was built last.
buildServer();
await import("../dist-server/main.js");
