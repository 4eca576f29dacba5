/*
 * Starts the built server in a process of its own, with a temporary data folder, and plays many
 * learners against it from this one. After the logins, each learner studies, asks the AI and plays
 * a match at the same time. Their requests go through ask, which retries and files the duration
 * under its outcome in the shared results; matches are filed when their socket closes. At the end,
 * the count, the median and the 99th percentile of each outcome are printed, and the server and
 * its folder are removed.
 */
import { spawn } from "node:child_process";
import { mkdtempSync, rmSync } from "node:fs";
import { Agent, request } from "node:http";
import { loadavg, tmpdir } from "node:os";
import { join } from "node:path";
import { setTimeout as pause } from "node:timers/promises";
import { WebSocket } from "ws";

// A load test: learners who all arrive within five seconds, study for two minutes, ask the AI once and play
// one match. Start the app here once, which builds it, then run `node bench/crowd.mjs`. It prints the
// results. Set DATABASE_URL to measure with your own PostgreSQL, which must be empty.

const learners = Number(process.env.LEARNERS ?? 2000);
const seconds = 120;
const port = 4999;
const date = new Date().toISOString().slice(0, 10);
/**
 * With no limit on sockets, requests don't queue up here, which would look like slowness of the
 * server.
 */
const agent = new Agent({ keepAlive: true, maxSockets: Number.POSITIVE_INFINITY });

/** Maps each outcome to the durations of its requests, in milliseconds. */
const results = new Map();
const note = (what, since) => results.set(what, [...(results.get(what) ?? []), performance.now() - since]);

/**
 * A body makes the request a POST, even an empty object, and without one it is a GET. The token in
 * "as" is optional.
 */
function send(path, { as, body }) {
  const text = body && JSON.stringify(body);
  const headers = {
    ...(as && { authorization: `Bearer ${as}` }),
    ...(text && { "content-type": "application/json" }),
  };
  return new Promise((resolve, reject) => {
    const options = { port, agent, headers, method: body ? "POST" : "GET", path: `/api/v1${path}` };
    const outgoing = request(options, async (answer) => {
      // If reading fails, the promise is already rejected, and the resolve below has no effect.
      const pieces = await answer.toArray().catch(reject);
      resolve({ status: answer.statusCode, again: answer.headers["retry-after"], text: pieces?.join("") });
    });
    outgoing.on("error", reject).end(text);
  });
}

/**
 * Sends a request like the app does: while the server is overloaded, retries with backoff for twenty seconds.
 */
async function ask(what, path, content) {
  // Taken once, before the first attempt, so the noted duration includes all retries and pauses.
  const start = performance.now();
  for (let attempt = 1; ; attempt += 1) {
    // Sent again after an error, since the server may just have closed an idle connection.
    const { status, again, text } = await send(path, content).catch(() => send(path, content));
    // With a Retry-After of 2, the second attempt is followed by a pause of 2 to 6 seconds. The
    // random factor keeps learners from returning all at once. Without the header the wait is 0,
    // and the answer is final.
    const wait = (again ?? 0) * 1000 * attempt * (0.5 + Math.random());
    if (wait > 0 && performance.now() + wait < start + 20_000) await pause(wait);
    else {
      // A body that is not a JSON object, such as a stream of events, has no code to check, so the
      // status alone decides.
      const answer = text.startsWith("{") ? JSON.parse(text) : { code: 0 };
      const isFine = status === 200 && answer.code === 0;
      note(
        `${what}: ${isFine ? "done" : again ? "overloaded" : `failed with ${status}, ${answer.code}`}`,
        start,
      );
      // Success returns at least an empty object and failure undefined, so callers can tell them
      // apart by truth alone.
      return isFine ? (answer.data ?? {}) : undefined;
    }
  }
}

/**
 * With a pause of seven seconds on average, a learner studies about 17 cards in two minutes. The
 * end is checked before the pause, so the last card can follow up to ten seconds after it.
 */
async function study(as, end) {
  while (Date.now() < end) {
    await pause(4000 + Math.random() * 6000);
    const body = { date, study_count: 1, energy_consumed: 0, request_id: crypto.randomUUID() };
    await ask("a studied card", "/app/energy/sync-study", { as, body });
  }
}

async function question(as) {
  await pause(Math.random() * 5000);
  const messages = [{ role: "user", content: "What is photosynthesis?" }];
  await ask("an answer of the AI", "/app/ai/chat-stream", {
    as,
    body: { request_id: crypto.randomUUID(), date, messages },
  });
}

async function play(as, deck_id) {
  await pause(Math.random() * 5000);
  const paid = await ask("a match paid for", "/app/game/pve/start", {
    as,
    body: { deck_id, mode: "survival", date },
  });
  // Two tickets are needed: this one opens the socket, and the battle ticket from the paid start
  // goes into the match request.
  const ticket = paid && (await ask("the way to a match", "/app/game/ws-ticket", { as, body: {} }));
  if (!ticket) return;
  const start = performance.now();
  const matchRequest = { mode: "survival", deck_id, ticket: paid.battle_ticket };
  const socket = new WebSocket(`ws://127.0.0.1:${port}/api/v1/app/game/ws?ticket=${ticket.ticket}`);
  const say = (action, data) => socket.send(JSON.stringify({ action, data }));
  // Stays like this if the socket closes before the server has ended the match.
  let end = "broken off";
  socket.on("open", () => say("match_join", matchRequest));
  // Without a listener, an error event would end the whole load test. The close event that follows
  // settles the match.
  socket.on("error", () => {});
  socket.on("message", (text) => {
    const { action, data } = JSON.parse(String(text));
    const { room_id } = data;
    if (action === "match_found") {
      socket.room = room_id;
      say("join_room", { ...matchRequest, room_id });
      say("ready", { room_id });
    } else if (action === "round.question") {
      const answer = { room_id: socket.room, selected_indexes: [0] };
      // The match may end during the delay, so the socket is checked again before the answer is
      // sent.
      setTimeout(
        () => socket.readyState === socket.OPEN && say("submit_answer", answer),
        Math.random() * 5000,
      );
    } else if (action === "game.over" || action === "game.error") {
      end = action === "game.over" ? "finished" : "ended by the server";
      socket.close(1000);
    }
  });
  await new Promise((resolve) => socket.on("close", resolve));
  note(`a match: ${end}`, start);
}

/**
 * Only the login decides. The outcome of the registration is ignored, since a repeated call
 * registers the same name again; without a token, the learner starts over.
 */
async function enter(index) {
  const person = { username: `learner${index}`, password: "secret1" };
  const device = { device_id: "1", device_name: "1", os_type: "android" };
  const post = (path, body) => ask("", `/auth/${path}`, { body });
  await post("register", { ...person, re_password: person.password, ...device });
  return (await post("login", person))?.accessToken ?? enter(index);
}

const folder = mkdtempSync(join(tmpdir(), "crowd-"));
const settings = { PORT: port, HOST: "127.0.0.1", DATA_FOLDER: folder, AI_URL: "scripted" };
/**
 * Cheaper password hashes and a high limit on registrations keep the setup of thousands of
 * accounts short.
 */
const easy = { PASSWORD_COST: 8, REGISTRATIONS_AN_HOUR: 1e6 };
const server = spawn(process.execPath, ["dist-server/main.js"], {
  env: { ...process.env, ...settings, ...easy },
  stdio: ["ignore", "ignore", "inherit"],
});
try {
  // A refused connection counts as not ready. Any answer ends the wait, whatever its status.
  while (!(await send("/health", {}).catch(() => undefined))) await pause(200);
  const logins = [];
  // Learners enter in groups of 20, and push runs only after a whole group has logged in, so the
  // next group starts at 20, then 40. The number is rounded up: 30 learners become 40.
  while (logins.length < learners)
    logins.push(...(await Promise.all(Array.from({ length: 20 }, (_, at) => enter(logins.length + at)))));
  const { list } = await ask("", "/app/market/public/decks", {});
  // Drops the times of the setup, so that only the load itself is printed.
  results.clear();
  const end = Date.now() + seconds * 1000;
  const deck = Number(list[0].id);
  await Promise.all(logins.flatMap((as) => [study(as, end), question(as), play(as, deck)]));
  for (const [what, times] of [...results].sort()) {
    // Of 150 sorted times, these are the ones at index 75 and 148.
    const [half, most] = [0.5, 0.99].map(
      (share) => times.sort((a, b) => a - b)[Math.floor(times.length * share)],
    );
    console.log(
      `${String(times.length).padStart(7)} ${what.padEnd(36)} ${Math.round(half)} ms, 99 of 100 within ${Math.round(most)} ms`,
    );
  }
  // The second value is the average over the last five minutes.
  console.log(`The machine's load was ${loadavg()[1].toFixed(1)}.`);
} finally {
  agent.destroy();
  server.kill();
  rmSync(folder, { recursive: true, force: true });
}
