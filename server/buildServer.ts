import type { IncomingMessage } from "node:http";
import type { Duplex } from "node:stream";
import { setTimeout as wait } from "node:timers/promises";
import { type Context, Hono, type MiddlewareHandler } from "hono";
import { bodyLimit } from "hono/body-limit";
import { cors } from "hono/cors";
import { captchaTicketHeader } from "../src/core/net/contract/account";
import { apiBase, apiCodes } from "../src/core/net/contract/endpoint";
import { type SigningSettings, signatureHeaders } from "../src/core/net/contract/RequestSigner";
import { sameInBoth, type Text } from "../src/core/text/Text";
import { AccessTokens } from "./account/AccessTokens";
import { Api, languageOf } from "./core/Api";
import { Channels } from "./core/Channels";
import { checkSignature } from "./core/checkSignature";
import { createAuthenticator } from "./core/createAuthenticator";
import { badRequest, loginExpired, Refusal, serverBusy, tooLarge } from "./core/Refusal";
import type { ServerContext } from "./core/ServerFeature";
import { serverLog } from "./core/serverLog";
import { migrate } from "./database/migrate";
import { connectionWaitMs, withTables } from "./database/openDatabase";
import { accountCaller, runAsCaller } from "./queue/currentCaller";
import { FairQueue } from "./queue/FairQueue";
import { serverFeatures } from "./serverFeatures";
import { healthPath } from "./status/status";

const texts = {
  unknown: {
    zh: "应用版本过旧，请更新后再试",
    en: "This version of the app is out of date. Please update it and try again.",
  },
  broken: {
    zh: "服务器出了点问题，请稍后再试",
    en: "Something went wrong on the server. Please try again later.",
  },
  notReady: {
    zh: "服务器暂时无法读取数据，请稍后再试",
    en: "The server can't load its data right now. Please try again later.",
  },
  // For the operator. The reason may contain the address of the database, which others must not see.
  notOpened: sameInBoth("The database cannot be opened. The server's log has the reason."),
} satisfies Record<string, Text>;

/**
 * Limits how many requests start in each round of the event loop, in turn for each network. A response takes
 * dozens of rounds. If all requests of an attacker started at once, others would wait for seconds, even if
 * those requests are refused. With a limit of 1, a class that signs in during an attack takes twice as long.
 */
const requestStarts = new FairQueue(5);

/** In bytes, twice the longest text for the AI. Parsing a megabyte takes as long as 100 other requests. */
const maxBodyBytes = 128 * 1024;
/**
 * Load shedding: a request is refused if it would wait longer than this for a database connection, by
 * priority and in milliseconds. Requests that have started are finished first. They may wait several times,
 * once for each connection.
 */
const maxWaitMs = { high: 2000, normal: 500, low: 30 };

async function reply(context: Context, { code, text, data, status, retryAfter }: Refusal) {
  if (retryAfter) {
    context.header("Retry-After", `${retryAfter}`);
    // A delay for clients that ignore `Retry-After`. They would keep the server busy with refusals.
    await wait(1000);
  }
  return context.json({ code, message: text[languageOf(context)], data: data ?? null }, status);
}

/**
 * Whether PostgreSQL has rejected a value, such as a null character, a number out of range, or a text too
 * long for an index (error classes 22 and 54). Only a client can have sent it.
 */
const isInvalidValue = (error: Error) => "code" in error && /^(22|54)...$/.test(String(error.code));

/** Whether the account was deleted. Its phones may still send requests for a while. */
const isAccountDeleted = (error: Error) =>
  "code" in error &&
  error.code === "23503" &&
  "constraint" in error &&
  /account_id/.test(`${error.constraint}`);

/** Builds the API and its middleware. The first request, or `prepare`, opens the database and migrates it. */
export function buildServer(serverContext: ServerContext, signing: SigningSettings) {
  const { database, settings, now } = serverContext;
  const authenticator = createAuthenticator(
    settings,
    new AccessTokens({ ...serverContext, database: withTables(database) }),
  );
  const http = new Hono();

  let preparation: Promise<void> | undefined;
  let loggedError: string | undefined;
  const startFeatures = () => {
    for (const work of api.onReady) work();
  };
  const prepare = () => {
    preparation ??= migrate(database, serverFeatures).then(startFeatures, (error) => {
      preparation = undefined;
      // Logs the message without the stack trace, and only once, because every request tries again. The
      // embedded database throws no `Error` if it cannot write.
      const text =
        error instanceof Error ? error.message : "The data folder cannot be written. Is the disk full?";
      const description = settings.databaseUrl ? "The database in DATABASE_URL" : "The database";
      if (text !== loggedError) serverLog.error(`${description} cannot be opened`, text);
      loggedError = text;
      throw error;
    });
    return preparation;
  };

  http.use(async (context, next) => {
    const network = authenticator.addressOf(context);
    await requestStarts.acquire({ network, caller: network });
    setImmediate(() => requestStarts.release());
    return next();
  });
  if (settings.allowedOrigins.length > 0) {
    http.use(
      cors({
        origin: [...settings.allowedOrigins],
        allowHeaders: [
          "authorization",
          "content-type",
          "accept-language",
          captchaTicketHeader,
          ...signatureHeaders,
        ],
        exposeHeaders: ["Retry-After"],
      }),
    );
  }
  const withData: MiddlewareHandler = async (context, next) => {
    await prepare().catch(() => {
      const text = context.req.path === healthPath ? texts.notOpened : texts.notReady;
      throw new Refusal(apiCodes.notReady, text, { status: 503 });
    });
    await next();
  };
  const withCaller: MiddlewareHandler = async (context, next) => {
    const login = await authenticator.loginOf(context).catch(() => undefined);
    const network = `address ${authenticator.addressOf(context)}`;
    return runAsCaller(
      login ? accountCaller({ network }, login.accountId) : { network, caller: network },
      next,
    );
  };
  const shedLoad: MiddlewareHandler = async (context, next) => {
    const isFile = !context.req.path.startsWith(apiBase);
    const priority = isFile ? "high" : (api.priorities.get(context.req.path) ?? "normal");
    return connectionWaitMs(database) > maxWaitMs[priority] ? reply(context, serverBusy()) : next();
  };
  for (const paths of [`${apiBase}/*`, "/uploads/*"]) http.use(paths, withData, withCaller, shedLoad);
  // Uploads are untrusted. With `nosniff`, browsers do not guess another type from their content.
  http.use("/uploads/*", (context, next) => {
    context.header("X-Content-Type-Options", "nosniff");
    return next();
  });
  /** Skips a check for file uploads: the app does not sign them, and no middleware may read their bodies. */
  const unlessFile =
    (check: MiddlewareHandler): MiddlewareHandler =>
    (context, next) =>
      api.filePaths.has(context.req.path) ? next() : check(context, next);
  const limitBody = bodyLimit({ maxSize: maxBodyBytes, onError: (context) => reply(context, tooLarge()) });
  // GET requests have no body, and checking takes time.
  http.use(
    `${apiBase}/*`,
    unlessFile((context, next) => (context.req.method === "GET" ? next() : limitBody(context, next))),
  );
  http.use(`${apiBase}/*`, unlessFile(checkSignature(signing, now)));

  const channels = new Channels(now, prepare, authenticator.isSignedIn);
  const api = new Api(http, authenticator, channels);
  const stops = serverFeatures.map((feature) => feature.serve(api, serverContext));

  http.all("/api/*", (context) =>
    reply(context, new Refusal(apiCodes.notFound, texts.unknown, { status: 404 })),
  );
  http.onError((error, context) => {
    if (error instanceof Refusal) return reply(context, error);
    if (isAccountDeleted(error)) return reply(context, loginExpired());
    // A request that the client has aborted can fail in many ways, and nobody reads the response.
    if (isInvalidValue(error) || context.req.raw.signal.aborted) return reply(context, badRequest("?"));
    serverLog.error(`${context.req.method} ${context.req.path} failed`, error);
    return reply(context, new Refusal(apiCodes.serverError, texts.broken, { status: 500 }));
  });
  return {
    http,
    prepare,
    /** Opens a WebSocket. Its queries wait in the queue of its network, like those of any other request. */
    upgrade: (request: IncomingMessage, socket: Duplex, head: Buffer) => {
      const network = `address ${authenticator.addressOfChannel(request)}`;
      return runAsCaller({ network, caller: network }, () => channels.upgrade(request, socket, head));
    },
    /** Stops the features and closes all WebSockets. */
    async stop() {
      // Waits for running migrations, which take seconds: some features query their tables when they stop.
      const isReady = await preparation?.then(
        () => true,
        () => false,
      );
      for (const stop of stops) {
        try {
          await stop?.();
        } catch (error) {
          if (isReady) serverLog.error("A feature could not be stopped", error);
        }
      }
      await channels.stop();
    },
  };
}
