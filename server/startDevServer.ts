import { getRequestListener } from "@hono/node-server";
import { buildServer } from "./buildServer";
import { openDatabase, withTables } from "./database/openDatabase";
import { addFirstDecks } from "./market/firstDecks/addFirstDecks";
import { readSettings } from "./settings/settings";
import { readSigningSettings } from "./settings/signingSettings";

export async function startDevServer() {
  const settings = readSettings();
  const context = { database: openDatabase(settings), settings, now: Date.now };
  const { http, prepare, upgrade, stop } = buildServer(context, readSigningSettings());
  await prepare();
  await addFirstDecks(withTables(context.database), Date.now());
  return {
    listen: getRequestListener(http.fetch),
    upgrade,
    async stop() {
      await stop();
      await context.database.destroy();
    },
  };
}
