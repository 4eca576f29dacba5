import { ensureBuilt } from "./ensureBuilt.mjs";

// Runs the server with the app that was built last.
ensureBuilt("server");
await import("../dist-server/main.js");
