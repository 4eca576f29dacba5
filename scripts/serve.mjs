import { ensureBuilt } from "./ensureBuilt.mjs";

// Runs the server with the app, both as their sources are now.
ensureBuilt("app");
ensureBuilt("server");
await import("../dist-server/main.js");
