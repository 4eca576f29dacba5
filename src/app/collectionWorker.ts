import { serveDatabase } from "../core/db/serveDatabase";

/** The database's own thread, with the long work of the features that runs beside it. */
serveDatabase({});
