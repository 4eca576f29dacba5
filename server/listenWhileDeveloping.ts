import { getRequestListener } from "@hono/node-server";
import { buildServer } from "./buildServer";
import { openDatabase } from "./database/openDatabase";
import { readSettings } from "./settings/settings";
import { readSigningSettings } from "./settings/signingSettings";

export function listenWhileDeveloping() {
  const settings = readSettings();
  const ground = { database: openDatabase(settings), settings, now: Date.now };
  return getRequestListener(buildServer(ground, readSigningSettings()).http.fetch);
}
