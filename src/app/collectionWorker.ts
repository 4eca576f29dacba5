import { serveDatabase } from "../core/db/device/serveDatabase";
import { removeLeftoverImports } from "../features/import/removeLeftoverImports";
import { collectionJobs } from "./collectionJobs";

/** The database's own thread, with the long work of the features that runs beside it. */
const collection = serveDatabase(collectionJobs);
// The page asks for something only once it holds the collection. Before, what lies there may be the import of another tab.
self.addEventListener("message", () => removeLeftoverImports(collection), { once: true });
