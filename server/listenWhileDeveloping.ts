import { getRequestListener } from "@hono/node-server";
import { buildServer } from "./buildServer";
import { openDatabase, withTables } from "./database/openDatabase";
import { addFirstDecks } from "./market/firstDecks/addFirstDecks";
import { readSettings } from "./settings/settings";
import { readSigningSettings } from "./settings/signingSettings";

export async function listenWhileDeveloping() {
  const settings = readSettings();
  const ground = { database: openDatabase(settings), settings, now: Date.now };
  const { http, prepare } = buildServer(ground, readSigningSettings());
  await prepare();
  await addFirstDecks(withTables(ground.database), Date.now());
  return getRequestListener(http.fetch);
}
