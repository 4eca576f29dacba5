import { Agent, get, type Server } from "node:http";
import type { AddressInfo } from "node:net";
import { serve } from "@hono/node-server";
import { Hono } from "hono";
import { AccessTokens } from "../server/account/AccessTokens";
import type { AccountTables } from "../server/account/tables";
import { buildServer } from "../server/buildServer";
import { inMemory, openDatabase, withTables } from "../server/database/openDatabase";
import { readSettings } from "../server/settings/settings";
import { testSigningSettings } from "../server/settings/signingSettings";
import { userInfo } from "../src/core/net/contract/account";
import { apiBase } from "../src/core/net/contract/endpoint";
import { RequestSigner } from "../src/core/net/contract/RequestSigner";
import type { BenchResult } from "./bench";

const requests = 4000;
const atOnce = 20;

/** Does it so often, several at a time, and gives the milliseconds that all of them took. */
async function timeAll(work: () => Promise<unknown>, together = 1): Promise<number> {
  for (let warmUp = 0; warmUp < 200; warmUp++) await work();
  let left = requests;
  const start = performance.now();
  await Promise.all(
    Array.from({ length: together }, async () => {
      while (left-- > 0) await work();
    }),
  );
  return performance.now() - start;
}

async function timeRequests(http: Hono, path: string, headers: Record<string, string>): Promise<number> {
  const server = await new Promise<Server>((resolve) => {
    const starting = serve({ fetch: http.fetch, port: 0 }, () => resolve(starting as Server));
  });
  const { port } = server.address() as AddressInfo;
  const agent = new Agent({ keepAlive: true, maxSockets: atOnce });
  const ask = () =>
    new Promise<void>((resolve, reject) => {
      get({ port, path, headers, agent }, (answer) => {
        if (answer.statusCode !== 200) reject(new Error(`${path} answered ${answer.statusCode}`));
        answer.resume().once("end", resolve);
      }).once("error", reject);
    });
  const time = await timeAll(ask, atOnce);
  agent.destroy();
  server.close();
  return time;
}

/** The profile of somebody who is signed in, next to the same framework that says a constant to everybody. */
export async function measureProfile(): Promise<BenchResult> {
  const settings = readSettings({ DATABASE_URL: process.env.DATABASE_URL || inMemory });
  const database = openDatabase(settings);
  const ground = { database, settings, now: Date.now };
  const { http, prepare } = buildServer(ground, testSigningSettings);
  await prepare();

  const tables = withTables<AccountTables>(database);
  const { id } = await tables
    .insertInto("accounts")
    .values({ username: `bench${Date.now()}`, password_hash: "" })
    .returning("id")
    .executeTakeFirstOrThrow();
  const tokens = new AccessTokens({ ...ground, database: tables });
  const token = await tokens.issue({ accountId: id, loginId: 0 });
  const signer = new RequestSigner(testSigningSettings);
  const path = apiBase + userInfo.path;
  const request = { method: "GET", path, query: "", body: new Uint8Array() };
  const signed = signer.buildHeaders(request, Date.now() / 1000);

  // First the parts: the embedded database becomes fast only after some thousand queries.
  const readProfile = () =>
    tables.selectFrom("accounts").select(["username", "nickname"]).where("id", "=", id).executeTakeFirst();
  const steps: [name: string, ms: number][] = [
    ["checking the signature", await timeAll(async () => signer.signedAt(request, (name) => signed[name]))],
    ["checking the login", await timeAll(() => tokens.read(token))],
    ["reading the profile", await timeAll(readProfile)],
  ];
  const constant = new Hono().get("/", (context) => context.json({ code: 0, message: "", data: null }));
  const app = await timeRequests(http, path, { authorization: `Bearer ${token}`, ...signed });
  const floor = await timeRequests(constant, "/", {});
  await tables.deleteFrom("accounts").where("id", "=", id).execute();
  await database.destroy();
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
