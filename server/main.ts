import type { Server } from "node:http";
import { type HttpBindings, serve } from "@hono/node-server";
import { buildServer } from "./buildServer";
import { openDatabase } from "./database/openDatabase";
import { readOperatorKey } from "./frame/operator";
import { serverLog } from "./frame/serverLog";
import { keepHouse } from "./keepHouse";
import { refuseFloods } from "./refuseFloods";
import { serveApp } from "./serveApp";
import { checkedSettings } from "./settings/checkedSettings";
import { readSigningSettings } from "./settings/signingSettings";

/** One process for the app and its API. The app is served at once; the database opens behind the first page. */
const settings = checkedSettings();
const database = openDatabase(settings);
// For the scripts, which look for it in the data folder.
readOperatorKey(settings);
// Work that nobody waits for may fail with the database. It must not end what all others do.
process.on("unhandledRejection", (error) => serverLog.error("Something was left undone", error));
const ground = { database, settings, now: Date.now };
const running = buildServer(ground, readSigningSettings());
const { http, prepare } = running;
serveApp(http, "dist");

let stopKeeping = () => {};
/** Nobody waits for what came on a connection that was cut. */
const answer = (request: Request, caller: HttpBindings) =>
  caller.incoming.socket.destroyed ? new Response() : http.fetch(request, caller);
const server = serve(
  { fetch: answer as typeof http.fetch, port: settings.port, hostname: settings.host },
  ({ port }) => {
    const host = settings.host.includes(":") ? `[${settings.host}]` : settings.host;
    console.log(`\n  Quorvale is running at http://${host}:${port}/\n  Ctrl+C stops it.\n`);
    stopKeeping = keepHouse(ground, prepare);
  },
) as Server;
refuseFloods(server);
server.on("upgrade", running.upgrade);
server.on("error", ({ code, syscall, message }: NodeJS.ErrnoException) => {
  const { port, host } = settings;
  if (code === "EADDRINUSE") {
    console.error(`Another program already listens at port ${port}. PORT names another one.`);
  } else if (code === "EACCES") {
    console.error(`Only root may listen at port ${port}. PORT names another one.`);
  } else if (syscall === "listen" || syscall === "getaddrinfo") {
    console.error(`HOST must be an address of this machine, or 0.0.0.0 for all of them, not "${host}"`);
  } else {
    console.error(message);
  }
  process.exit(1);
});

/** Lets running requests end, then closes the database. */
async function stop() {
  const patience = setTimeout(() => process.exit(1), 10_000);
  stopKeeping();
  // Whoever still gets an answer would keep their connection for seconds, and the end would wait for it.
  server.keepAliveTimeout = 1;
  const closed = new Promise((resolve) => server.close(resolve));
  await running.stop();
  await closed;
  await database.destroy();
  clearTimeout(patience);
  process.exit(0);
}
process.once("SIGINT", stop);
process.once("SIGTERM", stop);
