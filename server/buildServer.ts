import type { IncomingMessage } from "node:http";
import type { Duplex } from "node:stream";
import { setTimeout as wait } from "node:timers/promises";
import { type Context, Hono, type MiddlewareHandler } from "hono";
import { bodyLimit } from "hono/body-limit";
import { cors } from "hono/cors";
import { captchaTicketHeader } from "../src/core/net/contract/account";
import { apiBase, apiCodes } from "../src/core/net/contract/endpoint";
import { type SigningSettings, signatureHeaders } from "../src/core/net/contract/RequestSigner";
import type { Text } from "../src/core/text/Text";
import { AccessTokens } from "./account/AccessTokens";
import { migrate } from "./database/migrate";
import { waitFor, withTables } from "./database/openDatabase";
import { Api, languageOf } from "./frame/Api";
import { Channels } from "./frame/Channels";
import { checkSignature } from "./frame/checkSignature";
import { badRequest, crowded, loginExpired, Refusal, tooLarge } from "./frame/Refusal";
import { readCallers } from "./frame/readCallers";
import type { Ground } from "./frame/Subject";
import { serverLog } from "./frame/serverLog";
import { subjects } from "./subjects";
import { Turns } from "./turns/Turns";
import { signedIn, workFor } from "./turns/whoAsks";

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
} satisfies Record<string, Text>;

/**
 * So many requests begin in each round of Node's work, and networks take turns. An answer takes dozens of rounds, so others would
 * wait for seconds if each began with all that a stranger has sent, even where that is refused at once. With only one, a class that
 * signs in beside such a stranger takes twice as long.
 */
const beginning = new Turns(5);

/** The longest text for an AI has half of it. To read one of a megabyte takes as long as a hundred other requests. */
const largestBody = 128 * 1024;
/**
 * Whoever would wait longer for the database, in milliseconds, is not let in: what has begun is finished first, and
 * everybody in a moment. A request may stand in that line several times.
 */
const longestWait = { first: 2000, usual: 500, last: 30 };

async function reply(context: Context, { code, text, data, status, retryAfter }: Refusal) {
  if (retryAfter) {
    context.header("Retry-After", `${retryAfter}`);
    // Whoever does not wait before they ask again would keep the server busy with refusals.
    await wait(1000);
  }
  return context.json({ code, message: text[languageOf(context)], data: data ?? null }, status);
}

/**
 * PostgreSQL's classes of errors about values, such as a letter that no text may hold, a number beyond all ids or an address
 * too long for an index. Only what somebody sent can be so odd.
 */
const cannotBeStored = (error: Error) => "code" in error && /^(22|54)...$/.test(String(error.code));

/** Something for an account that was deleted. Its phones may go on for a while. */
const isOfNobody = (error: Error) =>
  "code" in error &&
  error.code === "23503" &&
  "constraint" in error &&
  /account_id/.test(`${error.constraint}`);

/** The whole API. It opens its database when it is first asked something, or when `prepare` is called. */
export function buildServer(ground: Ground, signing: SigningSettings) {
  const { database, settings, now } = ground;
  const reader = readCallers(settings, new AccessTokens({ ...ground, database: withTables(database) }));
  const http = new Hono();

  let prepared: Promise<void> | undefined;
  let trouble: string | undefined;
  const begin = () => {
    for (const work of api.begins) work();
  };
  const prepare = () => {
    prepared ??= migrate(database, subjects).then(begin, (error) => {
      prepared = undefined;
      // Only what it says, and once: the way there is the same each time, and every request tries again.
      // The embedded one throws something without words where it cannot write.
      const text =
        error instanceof Error ? error.message : "The data folder cannot be written. Is the disk full?";
      const named = settings.databaseUrl ? "The database that DATABASE_URL names" : "The database";
      if (text !== trouble) serverLog.error(`${named} cannot be opened`, text);
      trouble = text;
      throw error;
    });
    return prepared;
  };

  http.use(async (context, next) => {
    const network = reader.addressOf(context);
    await beginning.begin({ network, caller: network });
    setImmediate(() => beginning.end());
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
  const withData: MiddlewareHandler = async (_context, next) => {
    await prepare().catch(() => {
      throw new Refusal(apiCodes.notReady, texts.notReady, { status: 503 });
    });
    await next();
  };
  const inTurn: MiddlewareHandler = async (context, next) => {
    const login = await reader.loginOf(context).catch(() => undefined);
    const network = `address ${reader.addressOf(context)}`;
    return workFor(login ? signedIn({ network }, login.accountId) : { network, caller: network }, next);
  };
  const atDoor: MiddlewareHandler = async (context, next) => {
    const isFile = !context.req.path.startsWith(apiBase);
    const turn = isFile ? "first" : (api.turns.get(context.req.path) ?? "usual");
    return waitFor(database) > longestWait[turn] ? reply(context, crowded()) : next();
  };
  for (const paths of [`${apiBase}/*`, "/uploads/*"]) http.use(paths, withData, inTurn, atDoor);
  // Strangers may have sent them. A browser takes each for what we say it is, whatever it finds inside.
  http.use("/uploads/*", (context, next) => {
    context.header("X-Content-Type-Options", "nosniff");
    return next();
  });
  /** Files are read by whoever takes them, once it is known who sends them. The app signs none. */
  const unlessFile =
    (check: MiddlewareHandler): MiddlewareHandler =>
    (context, next) =>
      api.filePaths.has(context.req.path) ? next() : check(context, next);
  const limit = bodyLimit({ maxSize: largestBody, onError: (context) => reply(context, tooLarge()) });
  // Whoever only asks for something sends none, and to look for it takes a while.
  http.use(
    `${apiBase}/*`,
    unlessFile((context, next) => (context.req.method === "GET" ? next() : limit(context, next))),
  );
  http.use(`${apiBase}/*`, unlessFile(checkSignature(signing, now)));

  const channels = new Channels(now, prepare, reader.isOpen);
  const api = new Api(http, reader, channels);
  const stops = subjects.map((subject) => subject.serve(api, ground));

  http.all("/api/*", (context) =>
    reply(context, new Refusal(apiCodes.notFound, texts.unknown, { status: 404 })),
  );
  http.onError((error, context) => {
    if (error instanceof Refusal) return reply(context, error);
    if (isOfNobody(error)) return reply(context, loginExpired());
    // Whoever went away in the middle of a request hears nothing any more.
    if (cannotBeStored(error) || context.req.raw.signal.aborted) return reply(context, badRequest("?"));
    serverLog.error(`${context.req.method} ${context.req.path} failed`, error);
    return reply(context, new Refusal(apiCodes.serverError, texts.broken, { status: 500 }));
  });
  return {
    http,
    prepare,
    /** Whoever opens a channel takes the turns of their network, as with any other request. */
    upgrade: (request: IncomingMessage, socket: Duplex, head: Buffer) => {
      const network = `address ${reader.addressOfChannel(request)}`;
      return workFor({ network, caller: network }, () => channels.upgrade(request, socket, head));
    },
    /** Ends all that would go on by itself. */
    async stop() {
      // Tables that are just being made are finished first: some have to be asked at the end, and it takes seconds.
      const isReady = await prepared?.then(
        () => true,
        () => false,
      );
      for (const stop of stops) {
        try {
          await stop?.();
        } catch (error) {
          if (isReady) serverLog.error("Something was not put away at the end", error);
        }
      }
      await channels.stop();
    },
  };
}
