import { ensureBuilt } from "./ensureBuilt.mjs";
import { ensurePackages } from "./ensureTools.mjs";

// Installs and builds the current version. If this fails, the last one can still run: see `start.mjs`.
ensurePackages();
ensureBuilt();
