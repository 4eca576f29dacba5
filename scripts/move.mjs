import { buildServer, ensurePackages } from "./ensureTools.mjs";

// For whoever runs the server: from the embedded database to the one that DATABASE_URL names.
ensurePackages();
buildServer();
await import("../dist-server/moveDatabase.js");
