/*
 * Measures how long an answer in a match takes to reach both phones while a thousand rooms play,
 * and how much memory a room needs. The file is also the code of its own worker: openSide starts
 * it again in a thread, which runs either the real game server or a bare echo server. The main
 * thread plays the phones over WebSockets and times the answers with Waits. measureGames runs the
 * echo first as the floor, then the games, and compares their percentiles.
 */
import { once } from "node:events";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { setTimeout as pause } from "node:timers/promises";
import { setFlagsFromString } from "node:v8";
import { runInNewContext } from "node:vm";
import { isMainThread, parentPort, Worker, workerData } from "node:worker_threads";
import { sql } from "kysely";
import { WebSocket, WebSocketServer } from "ws";
import { buildServer } from "../server/buildServer";
import { inMemory, openDatabase, withTables } from "../server/database/openDatabase";
import type { Tables } from "../server/game/battles";
import { readSettings } from "../server/settings/settings";
import { testSigningSettings } from "../server/settings/signingSettings";
import { apiBase } from "../src/core/net/contract/endpoint";
import { gameChannel } from "../src/core/net/contract/game";
import type { BenchResult } from "./bench";

const rooms = 1000;
const players = rooms * 2;
/** Enough for the first rooms to be still playing when the last ones open. */
const rounds = 20;
/** Each player answers once within this time, in milliseconds. */
const answersWithinMs = 5000;
const measuredMs = 20_000;

/** A server in a thread of its own, so that the simulated phones do not slow it down. */
interface Side {
  readonly port: number;
  readonly deckId?: number;
}

/**
 * Starts the real server on a database in memory and writes accounts, logins and tickets straight
 * into its tables, so the phones need no requests to register, log in or pay.
 */
async function serveGames(): Promise<Side> {
  const settings = readSettings({ DATABASE_URL: inMemory });
  const context = { database: openDatabase(settings), settings, now: Date.now };
  const { prepare, upgrade } = buildServer(context, testSigningSettings);
  // Must finish before the inserts below, which need the tables.
  await prepare();
  const database = withTables<Tables>(context.database);
  const { id: deckId } = await database
    .insertInto("market_decks")
    .values({
      ...{ name: "Bench", description: "", tags: "", search: "", preview: "", image_url: "" },
      ...{ card_count: 50, is_recommended: false, question_count: 50, created_at: new Date() },
    })
    .returning("id")
    .executeTakeFirstOrThrow();
  await sql`INSERT INTO market_questions (deck_id, guid, ord, stem, options, correct, explanation)
    SELECT ${deckId}, i, 0, 'What is the capital of country ' || i || '?',
      '["Paris","Ottawa","Canberra","Bern"]', '[0]', 'It is Paris, which nobody would have thought.'
    FROM generate_series(1, 50) AS i`.execute(database);
  // In the new database the ids are expected to run from 1 to 2,000. The phones rely on that:
  // player 7 connects with "socket7" and joins with "battle7".
  await sql`INSERT INTO accounts (username, password_hash)
    SELECT 'player' || i, '' FROM generate_series(1, ${players}::int) AS i`.execute(database);
  await sql`INSERT INTO logins (account_id, token_hash, expires_at)
    SELECT id, username, now() + interval '1 hour' FROM accounts`.execute(database);
  await sql`INSERT INTO game_tickets (ticket, account_id, login_id, language, expires_at)
    SELECT 'socket' || account_id, account_id, id, 'en', now() + interval '1 hour' FROM logins`.execute(
    database,
  );
  await sql`INSERT INTO game_battles
    (ticket, account_id, request_id, deck_id, mode, rounds, gems, day, state, expires_at)
    SELECT 'battle' || id, id, 'bench', ${deckId}, 'survival', ${rounds}, 5, '2026-01-01', 'paid',
      now() + interval '1 hour' FROM accounts`.execute(database);
  // Port 0 lets the system choose a free port, which is read from the server once it listens.
  const server = createServer().on("upgrade", upgrade).listen(0, "127.0.0.1");
  await once(server, "listening");
  return { port: (server.address() as AddressInfo).port, deckId };
}

/** Sends each message to both sockets of a pair, and does nothing else. */
async function serveEcho(): Promise<Side> {
  const server = new WebSocketServer({ port: 0, host: "127.0.0.1" });
  const pairs = new Map<string, WebSocket[]>();
  // Sockets that connect with the same path form a pair, so the path plays the part of a room.
  server.on("connection", (socket, { url = "" }) => {
    if (!pairs.has(url)) pairs.set(url, []);
    const pair = pairs.get(url)!;
    pair.push(socket);
    socket.on("message", (text) => {
      for (const one of pair) one.send(String(text));
    });
  });
  await once(server, "listening");
  return { port: (server.address() as AddressInfo).port };
}

/**
 * Collects garbage first, so that only memory still in use counts. The flag affects contexts
 * created after it is set, so gc is taken from a new one. In a worker, heapUsed is that of its own
 * thread.
 */
function heapUsed() {
  setFlagsFromString("--expose-gc");
  (runInNewContext("gc") as () => void)();
  return process.memoryUsage().heapUsed;
}

// Runs only in the worker. Its first message describes the server, and after that it answers each
// message with its heap size.
if (!isMainThread && parentPort) {
  const port = parentPort;
  const serve = workerData === "games" ? serveGames : serveEcho;
  serve().then((side) => {
    port.postMessage(side);
    port.on("message", () => port.postMessage(heapUsed()));
  });
}

/**
 * Starts a server thread and waits for its port. Answers about memory carry no id, so a second
 * call must wait for the first.
 */
async function openSide(name: "games" | "echo") {
  const worker = new Worker(new URL(import.meta.url), { workerData: name });
  const [side] = (await once(worker, "message")) as [Side];
  const memory = async () => {
    worker.postMessage("memory");
    return ((await once(worker, "message")) as [number])[0];
  };
  return { ...side, memory, stop: () => worker.terminate() };
}

/**
 * Opens the sockets in groups of 100, so the number of players must be a multiple of 100. Player 1
 * is at index 0, whichever socket opens first.
 */
async function openSockets(addressOf: (player: number) => string) {
  const sockets: WebSocket[] = [];
  for (let start = 1; start <= players; start += 100)
    await Promise.all(
      Array.from({ length: 100 }, async (_, index) => {
        const socket = new WebSocket(addressOf(start + index));
        sockets[start + index - 1] = socket;
        await once(socket, "open");
      }),
    );
  return sockets;
}

/** Measures the time from an answer until both phones have received it. */
class Waits {
  /**
   * Holds the answers on their way, by player. A player has one at a time, and a new one replaces
   * it.
   */
  private readonly running = new Map<number, { since: number; left: number }>();
  readonly done: number[] = [];

  begin(player: number) {
    this.running.set(player, { since: performance.now(), left: 2 });
  }

  /**
   * The first call for an answer leaves one phone to go, and the second files the time. Messages
   * for an answer that was not begun, such as those before the measurement, are ignored.
   */
  receive(player: number) {
    const wait = this.running.get(player);
    if (!wait) return;
    wait.left -= 1;
    if (wait.left > 0) return;
    this.running.delete(player);
    this.done.push(performance.now() - wait.since);
  }

  /**
   * Sorts the times in place. Of 1,000 times, a share of 0.99 gives the one at index 990. There
   * must be at least one time.
   */
  percentile(share: number) {
    return this.done.sort((one, other) => one - other)[Math.floor(this.done.length * share)]!;
  }
}

async function playGames() {
  const { port, deckId, memory, stop } = await openSide("games");
  const path = `ws://127.0.0.1:${port}${apiBase}${gameChannel.path}`;
  const sockets = await openSockets((player) => `${path}?ticket=socket${player}`);
  // Taken when all sockets are open but no match has begun, so the memory for a room doesn't
  // include the connections.
  const before = await memory();
  const waits = new Waits();
  // Stays false while rooms open, so that the load of matching players is not part of the times.
  let isMeasured = false;

  /** Plays a match to its end. Resolves when the first question has arrived. */
  const play = (player: number) =>
    new Promise<void>((resolve) => {
      const socket = sockets[player - 1]!;
      const say = (action: string, data: object) => socket.send(JSON.stringify({ action, data }));
      const matchRequest = { mode: "survival", deck_id: deckId, ticket: `battle${player}` };
      let room_id = "";
      // The server tells both phones who has answered. That uid is the account's id and so the
      // player's number, under which the wait was begun.
      socket.on("message", (text) => {
        const { action, data } = JSON.parse(String(text));
        if (action === "match_found") {
          room_id = data.room_id;
          say("join_room", { ...matchRequest, room_id });
          say("ready", { room_id });
        } else if (action === "round.question") {
          // Later questions call this again, without effect.
          resolve();
          setTimeout(() => {
            if (isMeasured) waits.begin(player);
            say("submit_answer", { room_id, selected_indexes: [0] });
          }, Math.random() * answersWithinMs);
        } else if (action === "player.answered") waits.receive(data.uid);
      });
      say("match_join", matchRequest);
    });

  // Limits the players who are matched at once, since the embedded database has only one connection.
  let next = 1;
  // A hundred loops with two players each match at most 200 players at once.
  const pairs = Array.from({ length: 100 }, async () => {
    while (next < players) {
      // Moved on before the first await, so no two loops take the same players. The first loop
      // plays 1 and 2, the second 3 and 4.
      next += 2;
      await Promise.all([play(next - 2), play(next - 1)]);
    }
  });
  await Promise.all(pairs);
  // By now every player has had a first question, so all rooms exist.
  const perRoom = ((await memory()) - before) / rooms;
  isMeasured = true;
  await pause(measuredMs);
  for (const socket of sockets) socket.terminate();
  await stop();
  return { waits, perRoom };
}

async function playEcho() {
  const { port, stop } = await openSide("echo");
  // Players 1 and 2 share the path /1, players 3 and 4 the path /2.
  const sockets = await openSockets((player) => `ws://127.0.0.1:${port}/${Math.ceil(player / 2)}`);
  const waits = new Waits();
  for (const socket of sockets)
    socket.on("message", (text) => waits.receive(JSON.parse(String(text)).player));
  // As often as in the games, where a pause follows each question.
  for (let passed = 0; passed < measuredMs; passed += 2 * answersWithinMs) {
    // Each pass lasts ten seconds, so there are two. The answers go out in the first five, which
    // leaves the rest for the last echoes to arrive.
    for (const [index, socket] of sockets.entries())
      setTimeout(() => {
        // Here a player is the index from 0. The message carries it, so both sockets of the pair
        // report the same wait.
        waits.begin(index);
        socket.send(JSON.stringify({ player: index, selected_indexes: [0] }));
      }, Math.random() * answersWithinMs);
    await pause(2 * answersWithinMs);
  }
  for (const socket of sockets) socket.terminate();
  await stop();
  return waits;
}

/** Compares a thousand rooms that play at once with as many sockets that only repeat messages. */
export async function measureGames(): Promise<BenchResult> {
  // Runs to its end before the games start, so the two servers don't compete for the processor.
  const echo = await playEcho();
  const { waits, perRoom } = await playGames();
  return {
    name: `server: an answer reaches both phones (99th percentile), with ${rooms} rooms`,
    app: waits.percentile(0.99),
    floor: echo.percentile(0.99),
    steps: [
      `${waits.done.length} answers; half of them within ${waits.percentile(0.5).toFixed(1)} ms, against ${echo.percentile(0.5).toFixed(1)} ms`,
      `${(perRoom / 1024).toFixed(1)} kB of memory for a room`,
    ],
  };
}
