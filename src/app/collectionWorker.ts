import { serveDatabase } from "../core/db/setup/serveDatabase";
import { removeLeftoverImports } from "../features/import/removeLeftoverImports";
import { collectionJobs } from "./collectionJobs";

/** The database's own thread, with the long work of the features that runs beside it. */
removeLeftoverImports(serveDatabase(collectionJobs));
