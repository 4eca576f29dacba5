import type { Server } from "node:http";
import { type HttpBindings, serve } from "@hono/node-server";
import { buildServer } from "./buildServer";
import { readOperatorKey } from "./core/operator";
import { serverLog } from "./core/serverLog";
import { openDatabase } from "./database/openDatabase";
import { refuseFloods } from "./refuseFloods";
import { serveApp } from "./serveApp";
import { readSettingsOrExit } from "./settings/readSettingsOrExit";
import { readSigningSettings } from "./settings/signingSettings";
import { startBackgroundJobs } from "./startBackgroundJobs";

/** Serves the app and its API. Pages are available at once, while the database is still opening. */
const settings = readSettingsOrExit();
const database = openDatabase(settings);
// Creates the operator's key in the data folder, where the scripts read it.
readOperatorKey(settings);
// Background work may fail, for example with the database. That must not end the process.
process.on("unhandledRejection", (error) => serverLog.error("Unhandled promise rejection", error));
const context = { database, settings, now: Date.now };
const apiServer = buildServer(context, readSigningSettings());
const { http, prepare } = apiServer;
serveApp(http, "dist");

let stopJobs = () => {};
/** Skips requests whose connection is already closed. */
const handleRequest = (request: Request, caller: HttpBindings) =>
  caller.incoming.socket.destroyed ? new Response() : http.fetch(request, caller);
const server = serve(
  { fetch: handleRequest as typeof http.fetch, port: settings.port, hostname: settings.host },
  ({ port }) => {
    const host = settings.host.includes(":") ? `[${settings.host}]` : settings.host;
    console.log(`\n  Quorvale is running at http://${host}:${port}/\n  Ctrl+C stops it.\n`);
    // Only in a terminal, not in the log of a service.
    if (!settings.aiService && process.stdout.isTTY)
      console.log("  AI features are off. To try them, start with: AI_URL=scripted npm start\n");
    stopJobs = startBackgroundJobs(context, prepare);
  },
) as Server;
refuseFloods(server);
server.on("upgrade", apiServer.upgrade);
server.on("error", ({ code, syscall, message }: NodeJS.ErrnoException) => {
  const { port, host } = settings;
  if (code === "EADDRINUSE") {
    console.error(`Port ${port} is in use by another program. Set PORT to use another one.`);
  } else if (code === "EACCES") {
    console.error(`Only root can listen on port ${port}. Set PORT to use another one.`);
  } else if (syscall === "listen" || syscall === "getaddrinfo") {
    console.error(`HOST must be an address of this machine, or 0.0.0.0 for all of them, not "${host}"`);
  } else {
    console.error(message);
  }
  process.exit(1);
});

/** Graceful shutdown: finishes the running requests, then closes the database. */
async function stop() {
  const timeout = setTimeout(() => process.exit(1), 10_000);
  stopJobs();
  // Otherwise, connections would stay open for seconds after their last response, and delay the shutdown.
  server.keepAliveTimeout = 1;
  const closed = new Promise((resolve) => server.close(resolve));
  await apiServer.stop();
  await closed;
  await database.destroy();
  clearTimeout(timeout);
  process.exit(0);
}
process.once("SIGINT", stop);
process.once("SIGTERM", stop);
