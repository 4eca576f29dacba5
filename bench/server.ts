/*
 * Measures two requests to the server, a market search and a learner's profile, each against a
 * floor that does the bare minimum. Both measurements open a server, add their own rows, time the
 * calls with timeAll, delete the rows and close the database. The search is handed to the server
 * within the process, while the profile goes over real connections.
 */
import { Agent, get, type Server } from "node:http";
import type { AddressInfo } from "node:net";
import { serve } from "@hono/node-server";
import { Hono } from "hono";
import { sql } from "kysely";
import { AccessTokens } from "../server/account/AccessTokens";
import type { AccountTables } from "../server/account/tables";
import { buildServer } from "../server/buildServer";
import { inMemory, openDatabase, withTables } from "../server/database/openDatabase";
import type { MarketTables } from "../server/market/tables";
import { readSettings } from "../server/settings/settings";
import { testSigningSettings } from "../server/settings/signingSettings";
import { userInfo } from "../src/core/net/contract/account";
import { apiBase } from "../src/core/net/contract/endpoint";
import { publicDecks } from "../src/core/net/contract/market";
import { RequestSigner } from "../src/core/net/contract/RequestSigner";
import type { BenchResult } from "./bench";

export { measureGames } from "./games";

const requests = 4000;
/**
 * Both the number of loops that send requests and the limit of open sockets, so no request waits
 * for a socket.
 */
const atOnce = 20;

/** Runs `work` this many times, and `concurrency` at once. Returns the total time in milliseconds. */
async function timeAll(work: () => Promise<unknown>, concurrency = 1, times = requests): Promise<number> {
  // These 200 calls are not timed and come on top of `times`.
  for (let warmUp = 0; warmUp < 200; warmUp++) await work();
  let remainingRequests = times;
  const start = performance.now();
  await Promise.all(
    Array.from({ length: concurrency }, async () => {
      // The loops share one counter. Nothing is awaited between the check and the decrement, so
      // exactly `times` calls are made: from 3, two loops take 3, 2 and 1, then stop at 0 and -1.
      while (remainingRequests-- > 0) await work();
    }),
  );
  return performance.now() - start;
}

async function timeRequests(http: Hono, path: string, headers: Record<string, string>): Promise<number> {
  const server = await new Promise<Server>((resolve) => {
    // Port 0 lets the system choose a free port, which is known once the callback runs.
    const starting = serve({ fetch: http.fetch, port: 0 }, () => resolve(starting as Server));
  });
  const { port } = server.address() as AddressInfo;
  // Connections are reused, so the time is spent on requests rather than on connecting.
  const agent = new Agent({ keepAlive: true, maxSockets: atOnce });
  const sendRequest = () =>
    new Promise<void>((resolve, reject) => {
      get({ port, path, headers, agent }, (answer) => {
        if (answer.statusCode !== 200) reject(new Error(`${path} answered ${answer.statusCode}`));
        // The body must be consumed, or "end" never comes and the socket is not free for the next
        // request. After a rejection, this resolve has no effect.
        answer.resume().once("end", resolve);
      }).once("error", reject);
    });
  const time = await timeAll(sendRequest, atOnce);
  agent.destroy();
  server.close();
  return time;
}

async function openServer() {
  const settings = readSettings({ DATABASE_URL: process.env.DATABASE_URL || inMemory });
  const context = { database: openDatabase(settings), settings, now: Date.now };
  const { http, prepare } = buildServer(context, testSigningSettings);
  await prepare();
  // The server and the caller share one database object, so rows added by a bench are found by the
  // requests.
  return { context, http, database: context.database };
}

/** Compares a search in the market with the query that finds the same decks. */
export async function measureSearch(): Promise<BenchResult> {
  const { database, http } = await openServer();
  const market = withTables<MarketTables>(database);
  await sql`
    INSERT INTO market_decks (name, description, tags, search, card_count, is_recommended, preview, image_url, created_at)
    SELECT 'Deck ' || i, 'A deck about subject ' || i, 'bench', 'deck ' || i || repeat(' and some more words', 10),
      i, false, '', '', now() FROM generate_series(1, 10000) AS i`.execute(market);
  const searches = 300;
  const query = new URLSearchParams({ keyword: "deck 77", size: "20", sort: "hot" });
  const path = `${apiBase}${publicDecks.path}`;
  const signer = new RequestSigner(testSigningSettings);
  const request = { method: "GET", path, query: `${query}`, body: new Uint8Array() };
  // Signed once before the timing, so all searches send the same headers. The signed query is the
  // same string that the address gets.
  const headers = signer.buildHeaders(request, Date.now() / 1000);
  const ask = async () => {
    const answer = await (await http.request(`${path}?${query}`, { headers })).json();
    // A short list or an error stops the bench, so that a failed search cannot pass as a fast one.
    if (answer.data?.list.length !== 20) throw new Error(`The search answered ${JSON.stringify(answer)}`);
  };
  // "77" occurs in 280 of the numbers from 1 to 10,000, so the added decks alone fill the limit of
  // 20.
  const find = () =>
    sql`SELECT deck.*, publisher.* FROM market_decks AS deck
      LEFT JOIN market_publishers AS publisher ON publisher.id = deck.publisher_id
      WHERE position('deck' in search) > 0 AND position('77' in search) > 0
      ORDER BY learners DESC, deck.id DESC LIMIT 20`.execute(market);
  const [app, floor] = [await timeAll(ask, 1, searches), await timeAll(find, 1, searches)];
  // The tag marks the added decks, which matters if DATABASE_URL names a database that outlives
  // the run.
  await market.deleteFrom("market_decks").where("tags", "=", "bench").execute();
  await database.destroy();
  return { name: `server: ${searches} searches among 10,000 decks of the market`, app, floor };
}

/** Compares a request for a learner's profile with a constant response of the same framework. */
export async function measureProfile(): Promise<BenchResult> {
  const { context, database, http } = await openServer();

  const tables = withTables<AccountTables>(database);
  // The time in the name keeps it distinct from accounts of earlier runs.
  const { id } = await tables
    .insertInto("accounts")
    .values({ username: `bench${Date.now()}`, password_hash: "" })
    .returning("id")
    .executeTakeFirstOrThrow();
  const tokens = new AccessTokens({ ...context, database: tables });
  const token = await tokens.issue({ accountId: id, loginId: 0 });
  const signer = new RequestSigner(testSigningSettings);
  const path = apiBase + userInfo.path;
  // Must describe what timeRequests sends: a GET of this path without query or body.
  const request = { method: "GET", path, query: "", body: new Uint8Array() };
  const signed = signer.buildHeaders(request, Date.now() / 1000);

  // The parts come first, since the embedded database only becomes fast after some thousand queries.
  const readProfile = () =>
    tables.selectFrom("accounts").select(["username", "nickname"]).where("id", "=", id).executeTakeFirst();
  // The entries are awaited one after another, so the parts do not compete with each other.
  const steps: [name: string, ms: number][] = [
    ["checking the signature", await timeAll(async () => signer.signedAt(request, (name) => signed[name]))],
    ["checking the login", await timeAll(() => tokens.read(token))],
    ["reading the profile", await timeAll(readProfile)],
  ];
  const constant = new Hono().get("/", (context) => context.json({ code: 0, message: "", data: null }));
  const app = await timeRequests(http, path, { authorization: `Bearer ${token}`, ...signed });
  // Uses the same agent settings and number of requests, so the cost of HTTP itself is in both
  // times.
  const floor = await timeRequests(constant, "/", {});
  await tables.deleteFrom("accounts").where("id", "=", id).execute();
  await database.destroy();
  // 4,000 requests in 2,000 ms are 2,000 a second. The same total for a part is 500 µs per call,
  // since parts run one at a time while requests run 20 at once.
  const perSecond = (ms: number) => Math.round((requests / ms) * 1000);
  return {
    name: `server: ${requests} signed requests for a profile`,
    app,
    floor,
    steps: [
      `${perSecond(app)} a second, against ${perSecond(floor)} of a constant`,
      ...steps.map(([name, ms]) => `${name}: ${((ms / requests) * 1000).toFixed(0)} µs`),
    ],
  };
}
