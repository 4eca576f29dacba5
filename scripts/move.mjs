import { ensureBuilt } from "./ensureBuilt.mjs";
import { ensurePackages } from "./ensureTools.mjs";

// For operators: moves all data from the embedded database to the one in DATABASE_URL.
ensurePackages();
ensureBuilt("server");
await import("../dist-server/moveDatabase.js");
