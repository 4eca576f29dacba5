import { ensureBuilt } from "./ensureBuilt.mjs";
import { ensurePackages } from "./ensureTools.mjs";

// For whoever runs the server: from the embedded database to the one that DATABASE_URL names.
ensurePackages();
ensureBuilt("server");
await import("../dist-server/moveDatabase.js");
