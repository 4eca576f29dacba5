import { serveDatabase } from "../core/db/device/serveDatabase";
import { removeLeftoverImports } from "../features/import/removeLeftoverImports";
import { collectionJobs } from "./collectionJobs";

/** The worker that runs the database, and the jobs of the features. */
const collection = serveDatabase(collectionJobs);
// The first message means that this page has locked the collection. Before that, another tab may still be
// importing, and its files must stay.
self.addEventListener("message", () => removeLeftoverImports(collection), { once: true });
