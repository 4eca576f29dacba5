import { serve } from "@hono/node-server";
import { sql } from "kysely";
import { buildServer } from "./buildServer";
import { openDatabase, withTables } from "./database/openDatabase";
import { readOperatorKey } from "./frame/operator";
import { serverLog } from "./frame/serverLog";
import { addFirstDecks } from "./market/firstDecks/addFirstDecks";
import { serveApp } from "./serveApp";
import { readSettings } from "./settings/settings";
import { readSigningSettings } from "./settings/signingSettings";

/** One process for the app and its API. The app is served at once; the database opens behind the first page. */
const settings = readSettings();
const database = openDatabase(settings);
// For the scripts, which look for it in the data folder.
readOperatorKey(settings);
const running = buildServer({ database, settings, now: Date.now }, readSigningSettings());
const { http, prepare } = running;
serveApp(http, "dist");

const server = serve({ fetch: http.fetch, port: settings.port, hostname: settings.host }, ({ port }) => {
  console.log(`\n  Quorvale is running at http://${settings.host}:${port}/\n  Ctrl+C stops it.\n`);
  prepare().then(
    async () => {
      await addFirstDecks(withTables(database), Date.now()).catch((error) =>
        serverLog.error("The market has no decks to begin with", error),
      );
      if (settings.databaseUrl) return;
      cleanDatabase();
      setInterval(cleanDatabase, 24 * 3600_000);
    },
    // That has been written down, and the next request tries again.
    () => {},
  );
});

/** A real PostgreSQL has somebody for this. In the embedded one, deleted pictures and decks would keep their room. */
const cleanDatabase = () =>
  sql`VACUUM ANALYZE`
    .execute(database)
    .catch((error) => serverLog.error("The database could not be cleaned", error));
server.on("upgrade", running.upgrade);
server.on("error", (error) => {
  console.error(error.message);
  process.exit(1);
});

/** Lets running requests end, then closes the database. */
async function stop() {
  const patience = setTimeout(() => process.exit(1), 10_000);
  await running.stop();
  await new Promise((resolve) => {
    server.close(resolve);
    if ("closeIdleConnections" in server) server.closeIdleConnections();
  });
  await database.destroy();
  clearTimeout(patience);
  process.exit(0);
}
process.once("SIGINT", stop);
process.once("SIGTERM", stop);
