import { ensureBuilt } from "./ensureBuilt.mjs";

// Runs the server with the app. Builds both first if their sources have changed.
ensureBuilt();
await import("../dist-server/main.js");
