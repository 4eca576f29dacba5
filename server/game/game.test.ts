import { once } from "node:events";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { setTimeout as pause } from "node:timers/promises";
import { afterEach, expect, it, vi } from "vitest";
import { WebSocket } from "ws";
import { login, register } from "../../src/core/net/contract/account";
import { heartbeat, readMessage, type SentMessage } from "../../src/core/net/contract/channel";
import { fetchEnergyProfile } from "../../src/core/net/contract/economy";
import { apiBase } from "../../src/core/net/contract/endpoint";
import { type GameRoomSnapshot, roomAfter } from "../../src/core/net/contract/GameRoomSnapshot";
import * as contract from "../../src/core/net/contract/game";
import type { GameMode } from "../../src/core/net/contract/gameModes";
import { listNotifications } from "../../src/core/net/contract/notifications";
import { buildServer } from "../buildServer";
import { withTables } from "../database/openDatabase";
import { addFirstDecks } from "../market/firstDecks/addFirstDecks";
import type { MarketTables } from "../market/tables";
import { openTestServer, type TestDatabase, type TestServer, testDatabases } from "../openTestServer";
import { testSigningSettings } from "../settings/signingSettings";
import type { Tables } from "./battles";

type MessageFromApp = SentMessage<typeof contract.gameChannel.fromApp>;

const stops: (() => Promise<unknown>)[] = [];
afterEach(async () => {
  vi.useRealTimers();
  for (const stop of stops.splice(0).reverse()) await stop();
});

async function listen({ upgrade, stop }: Pick<TestServer, "upgrade" | "stop">) {
  const listener = createServer().listen(0, "127.0.0.1");
  listener.on("upgrade", upgrade);
  await once(listener, "listening");
  stops.push(() => new Promise((resolve) => listener.close(resolve)), stop);
  return `ws://127.0.0.1:${(listener.address() as AddressInfo).port}${apiBase}`;
}

/**
 * Starts servers that listen on a port and offer the first decks of the market. Their clock only moves in
 * `pass` and `until`, some twenty times as fast as real time.
 */
async function openGames({ on = "embedded" as TestDatabase, processes = 1 } = {}) {
  const servers: TestServer[] = [];
  while (servers.length < processes)
    servers.push(await openTestServer({ on, accessTokenSeconds: 7 * 24 * 3600 }));
  const server = servers[0]!;
  const database = withTables<MarketTables>(server.database);
  await addFirstDecks(database, server.clock.now());
  const addresses: string[] = [];
  for (const one of servers) addresses.push(await listen(one));
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });

  const pass = async (ms: number) => {
    const now = server.clock.now() + ms;
    for (const { clock } of servers) clock.set(now);
    vi.advanceTimersByTime(ms);
    await pause(4);
  };
  const until = async (isSo: () => unknown) => {
    for (let steps = 0; !isSo(); steps += 1) {
      if (steps > 3000) throw new Error(`Timed out waiting for ${isSo}`);
      await pass(100);
    }
  };
  const deckOf = async (name: string) => {
    const decks = await database.selectFrom("market_decks").select(["id", "name"]).execute();
    return decks.find((deck) => deck.name.includes(name))!.id;
  };
  return { server, pass, until, deckOf, addresses };
}

type Games = Awaited<ReturnType<typeof openGames>>;

class Learner {
  room: GameRoomSnapshot | undefined;
  messages: contract.GameMessage[] = [];
  socket: WebSocket | undefined;
  /** The index of the server process that they connect to. */
  process = 0;
  /** Chooses the options when a question is theirs. */
  answers = (_question: contract.GameRoundQuestion): number[] => [0];

  private constructor(
    private readonly games: Games,
    readonly accessToken: string,
    readonly uid: number,
  ) {}

  static async signIn(games: Games, username: string) {
    const { request } = games.server;
    const person = { username, password: "secret1" };
    await request(register, {
      ...person,
      re_password: "secret1",
      device_id: "1",
      device_name: "1",
      os_type: "android",
    });
    const { accessToken } = (await request(login, person)).data;
    const { user_id } = (await request(fetchEnergyProfile, {}, { as: accessToken })).data;
    return new Learner(games, accessToken, user_id!);
  }

  request: TestServer["request"] = (endpoint, request) =>
    this.games.server.request(endpoint, request, { as: this.accessToken });

  async gems() {
    return (await this.request(fetchEnergyProfile, {})).data.total_gems;
  }

  async pay(mode: GameMode, deck_id: number, target_rounds?: number) {
    return (await this.request(contract.startBattle, { mode, deck_id, target_rounds })).data;
  }

  async connect(ticket?: string) {
    const socketTicket = ticket ?? (await this.request(contract.fetchSocketTicket)).data.ticket!;
    const socket = new WebSocket(
      `${this.games.addresses[this.process]}${contract.gameChannel.path}?ticket=${socketTicket}&uid=1`,
    );
    socket.on("message", (text) => {
      if (String(text) === heartbeat.text || this.socket !== socket) return;
      const message = readMessage(contract.gameChannel.fromServer, String(text))!;
      this.messages.push(message);
      this.room = roomAfter(this.room, message, this.games.server.clock.now());
      const isMine = !this.room?.activePlayer || this.room.activePlayer === this.uid;
      if (message.action === "round.question" && isMine)
        this.send({
          action: "submit_answer",
          data: {
            room_id: this.room!.roomId,
            selected_indexes: this.answers(this.room!.question!),
            time_spent_ms: 1,
          },
        });
    });
    this.socket = socket;
    await once(socket, "open");
    return socketTicket;
  }

  send(message: MessageFromApp) {
    this.socket!.send(JSON.stringify(message));
  }

  join(
    ticket: string,
    { deck_id, room_id, ...more }: { deck_id: number; room_id?: string; is_ai_mode?: boolean },
  ) {
    const wishes = { mode: "turn_duel" as const, deck_id, ticket, ...more };
    if (room_id) this.send({ action: "join_room", data: { ...wishes, room_id } });
    else this.send({ action: "match_join", data: wishes });
  }

  last<Action extends contract.GameMessage["action"]>(action: Action) {
    return this.messages.findLast((message) => message.action === action)?.data as
      | Extract<contract.GameMessage, { action: Action }>["data"]
      | undefined;
  }

  /** Searches for a match and gets ready in its room. */
  async enter(ticket: string, wish: { deck_id: number; is_ai_mode?: boolean }) {
    if (!this.socket) await this.connect();
    this.join(ticket, wish);
    await this.games.until(() => this.last("match_found"));
    const { roomId } = this.last("match_found")!;
    this.join(ticket, { ...wish, room_id: roomId });
    this.send({ action: "ready", data: { room_id: roomId } });
    return roomId;
  }
}

it("matches two learners, lets one reconnect, and pays rewards by the server's own record", async () => {
  const games = await openGames();
  const deck_id = await games.deckOf("Capitals");
  const anna = await Learner.signIn(games, "anna");
  const ben = await Learner.signIn(games, "ben");
  const answers = new Map(
    (
      await withTables<MarketTables>(games.server.database)
        .selectFrom("market_questions")
        .selectAll()
        .execute()
    ).map(({ id, correct }) => [id, JSON.parse(correct) as number[]]),
  );
  anna.answers = ({ cardId }) => answers.get(cardId)!;
  ben.answers = () => [];

  const [forAnna, forBen] = [await anna.pay("turn_duel", deck_id), await ben.pay("turn_duel", deck_id)];
  expect(forAnna).toMatchObject({ total_rounds: 6, daily_base_gems: 4, user_xp: 0 });
  const used = await anna.connect();
  await ben.connect();
  const [room] = await Promise.all([
    anna.enter(forAnna.battle_ticket!, { deck_id }),
    ben.enter(forBen.battle_ticket!, { deck_id }),
  ]);
  expect(anna.last("match_found")).toMatchObject({ isAiFallback: false, opponent: { name: "ben" } });

  await games.until(() => anna.room?.currentRound === 2);
  // The question must not reveal the correct answer.
  expect(anna.messages.filter(({ action }) => action === "round.question")[0]!.data).toMatchObject({
    correctIndexes: [],
  });
  anna.socket!.terminate();
  await games.until(() => ben.room?.currentRound === 3);
  await expect(anna.connect(used)).rejects.toThrow("401");
  await anna.connect();
  anna.join(forAnna.battle_ticket!, { deck_id, room_id: room });
  await games.until(() => ben.last("game.over"));
  await games.until(() => anna.last("game.analysis"));

  expect(anna.room).toMatchObject({ status: "gameOver", winnerUid: anna.uid });
  const finish = { battle_ticket: forAnna.battle_ticket!, deck_id, correct_count: 20, total_count: 20 };
  const { correctCount } = anna.room!.players.find(({ uid }) => uid === anna.uid)!;
  expect(correctCount).toBeGreaterThan(1);
  for (const _again of [1, 2])
    expect((await anna.request(contract.finishBattle, finish)).data).toMatchObject({
      gained_xp: 5 * correctCount,
      user_xp: 5 * correctCount,
    });
  expect((await ben.request(contract.finishBattle, finish)).code).toBe(contract.gameCodes.notPlayed);
  expect(await anna.gems()).toBe(4);
  expect((await anna.request(contract.fetchGameStats, {})).data).toMatchObject({
    today_wins: 1,
    current_win_streak: 1,
  });
  const mistakes = (await ben.request(contract.fetchGameAnalysis, { room_id: room })).data;
  expect(mistakes?.weak_points).toHaveLength(3);
  expect(
    (await (await Learner.signIn(games, "carl")).request(contract.fetchGameAnalysis, { room_id: room })).data,
  ).toBeNull();
});

it("notifies players who were disconnected when their match ended", async () => {
  const games = await openGames();
  const deck_id = await games.deckOf("Capitals");
  const [anna, ben] = [await Learner.signIn(games, "anna"), await Learner.signIn(games, "ben")];
  let roomId = "";
  const readNotifications = async (learner: Learner) =>
    (await learner.request(listNotifications, { category: "all" })).data?.list?.map(({ content }) => content);
  await withTables<Tables>(games.server.database)
    .updateTable("economy")
    .set({ permanent_gems: 20 })
    .execute();

  for (const lastRound of [1, 6]) {
    const [forAnna, forBen] = [await anna.pay("turn_duel", deck_id), await ben.pay("turn_duel", deck_id)];
    await Promise.all([anna.connect(), ben.connect()]);
    await Promise.all([
      anna.enter(forAnna.battle_ticket!, { deck_id }),
      ben.enter(forBen.battle_ticket!, { deck_id }),
    ]);
    await games.until(() => ben.room?.currentRound === lastRound);
    roomId = ben.room!.roomId;
    anna.socket!.terminate();
    await games.until(() => ben.last("game.over"));
    for (const learner of [anna, ben]) Object.assign(learner, { messages: [], room: undefined });
  }
  expect(await readNotifications(anna)).toEqual([
    expect.stringMatching(/^You (won|didn't win)/),
    expect.stringContaining("forfeit"),
  ]);
  expect(await readNotifications(ben)).toEqual([]);

  // Their phone has slept for longer than the room was kept.
  await games.pass(61_000);
  await anna.connect();
  anna.join("ticket", { deck_id, room_id: roomId });
  await games.until(() => anna.last("game.error"));
  expect(anna.last("game.error")?.msg).toContain("ended while you were away");
});

it("refunds a match once if it does not take place, for whatever reason", async () => {
  const games = await openGames();
  const deck_id = await games.deckOf("learn well");
  const anna = await Learner.signIn(games, "anna");
  const pay = async () => (await anna.pay("turn_duel", deck_id)).battle_ticket!;
  await anna.connect();

  // The first response is lost. The second request pays, and the first ticket becomes invalid.
  const lost = await pay();
  const cancelled = await pay();
  expect(await anna.gems()).toBe(4);
  anna.join(cancelled, { deck_id });
  anna.send({ action: "match_cancel", data: {} });
  anna.send({ action: "match_cancel", data: {} });
  await vi.waitFor(async () => expect(await anna.gems()).toBe(10));
  for (const ticket of [lost, cancelled]) {
    anna.messages = [];
    anna.join(ticket, { deck_id });
    await games.until(() => anna.last("game.error"));
  }

  // Finds a match, and leaves.
  const left = await pay();
  anna.messages = [];
  await anna.enter(left, { deck_id, is_ai_mode: true });
  expect(anna.last("match_found")).toMatchObject({ isAiFallback: true });
  anna.socket!.close(1000);
  await vi.waitFor(async () => expect(await anna.gems()).toBe(10));

  // Finds a match, but is not ready in time.
  const slept = await pay();
  await anna.connect();
  anna.messages = [];
  anna.join(slept, { deck_id, is_ai_mode: true });
  await games.until(() => anna.last("match_found"));
  anna.join(slept, { deck_id, room_id: anna.last("match_found")!.roomId });
  await games.until(() => anna.last("game.error"));
  expect(await anna.gems()).toBe(10);

  // Finds a match, but the phone sleeps until it has started.
  const asleep = await pay();
  anna.messages = [];
  anna.join(asleep, { deck_id, is_ai_mode: true });
  await games.until(() => anna.last("game.error"));
  expect(anna.last("game.error")!.msg).toContain("You weren't ready in time");
  expect(await anna.gems()).toBe(10);

  // The deck is removed from the market during the search.
  const removed_id = await games.deckOf("Capitals");
  const removed = (await anna.pay("turn_duel", removed_id)).battle_ticket!;
  anna.messages = [];
  anna.join(removed, { deck_id: removed_id });
  await games.until(() => anna.last("match_enqueued"));
  await withTables<MarketTables>(games.server.database)
    .deleteFrom("market_decks")
    .where("id", "=", removed_id)
    .execute();
  await games.until(() => anna.last("match_found") ?? anna.last("game.error"));
  expect(anna.last("match_found")).toBeUndefined();
  expect(await anna.gems()).toBe(10);

  // Does not use the ticket.
  await pay();
  await games.pass(61_000);
  expect(await anna.gems()).toBe(10);

  // The server stops during the match.
  const stopped = await pay();
  await anna.connect();
  anna.messages = [];
  await anna.enter(stopped, { deck_id, is_ai_mode: true });
  await games.until(() => anna.last("round.question"));
  await games.server.stop();
  await games.until(() => anna.last("game.error"));
  expect(await anna.gems()).toBe(10);
});

it.each(testDatabases)(
  "keeps searching for a player who reconnects before the old connection has ended, on a %s database",
  async (on) => {
    const games = await openGames({ on, processes: on === "real" ? 2 : 1 });
    const deck_id = await games.deckOf("Capitals");
    const [anna, ben] = [await Learner.signIn(games, "anna"), await Learner.signIn(games, "ben")];
    const forAnna = (await anna.pay("turn_duel", deck_id)).battle_ticket!;
    const forBen = (await ben.pay("turn_duel", deck_id)).battle_ticket!;
    await anna.connect();
    anna.join(forAnna, { deck_id });
    const start = games.server.clock.now();
    await games.until(() => games.server.clock.now() > start + 5000);
    const old = anna.socket!;
    anna.messages = [];
    anna.process = games.addresses.length - 1;
    await anna.connect();
    anna.join(forAnna, { deck_id });
    await games.until(() => anna.last("match_enqueued"));
    old.terminate();
    // The time of the first search is up, but not that of the second.
    await games.until(() => games.server.clock.now() > start + 12_000);
    await ben.connect();
    ben.join(forBen, { deck_id });
    await games.until(() => anna.last("match_found") && ben.last("match_found"));
    expect(anna.last("match_found")).toMatchObject({ isAiFallback: false, opponent: { name: "ben" } });
  },
);

it("closes the connection of a phone that was signed out", async () => {
  const games = await openGames();
  const anna = await Learner.signIn(games, "anna");
  vi.useFakeTimers({ toFake: ["setInterval", "clearInterval"] });
  await anna.connect();
  const later = async () => {
    games.server.clock.set(games.server.clock.now() + 60_000);
    vi.advanceTimersByTime(heartbeat.everyMs);
    await pause(50);
  };
  await later();
  expect(anna.socket!.readyState).toBe(WebSocket.OPEN);
  await withTables<Tables>(games.server.database).deleteFrom("logins").execute();
  const ended = once(anna.socket!, "close");
  await later();
  await ended;
});

it("offers an AI opponent if nobody else searches, and rejects the tickets of others", async () => {
  const games = await openGames();
  const deck_id = await games.deckOf("Capitals");
  const anna = await Learner.signIn(games, "anna");
  const eve = await Learner.signIn(games, "eve");
  const { battle_ticket: ticket } = await anna.pay("survival", deck_id);
  await anna.connect();
  await eve.connect();
  // Only the account that has paid can use the ticket.
  eve.join(ticket!, { deck_id });
  await games.until(() => eve.last("game.error"));
  anna.answers = () => [];
  const room_id = await anna.enter(ticket!, { deck_id });
  expect(anna.last("match_found")).toMatchObject({ isAiFallback: true });
  await games.until(() => anna.last("round.question"));
  eve.messages = [];
  eve.join(ticket!, { deck_id, room_id });
  eve.send({ action: "submit_answer", data: { room_id, selected_indexes: [0] } });
  await games.until(() => eve.last("room_state"));
  expect(eve.last("room_state")).toMatchObject({ status: "gameOver", players: [] });
  expect((await anna.request(contract.finishBattle, { battle_ticket: ticket!, deck_id })).code).toBe(
    contract.gameCodes.notPlayed,
  );
  await games.until(() => anna.last("game.over"));
  expect(anna.last("round.result")!.results.map(({ uid }) => uid)).toContain(anna.uid);
  expect(anna.last("round.result")!.results.map(({ uid }) => uid)).not.toContain(eve.uid);
});

it.each(testDatabases.filter((on) => on === "real"))(
  "plays across two processes on a %s database",
  async (on) => {
    const games = await openGames({ on, processes: 2 });
    const deck_id = await games.deckOf("Capitals");
    const [anna, ben] = [await Learner.signIn(games, "anna"), await Learner.signIn(games, "ben")];
    ben.process = 1;
    // Few rounds, because a day's gems have to pay for two matches.
    const [forAnna, forBen] = [await anna.pay("survival", deck_id, 4), await ben.pay("survival", deck_id, 4)];
    await anna.connect();
    await ben.connect();
    await Promise.all([
      anna.enter(forAnna.battle_ticket!, { deck_id }),
      ben.enter(forBen.battle_ticket!, { deck_id }),
    ]);
    expect([anna.last("match_found"), ben.last("match_found")]).toMatchObject([
      { opponent: { name: "ben" } },
      { opponent: { name: "anna" } },
    ]);
    await games.until(() => anna.last("game.analysis") && ben.last("game.analysis"));
    const { roundResult, winnerUid } = anna.room!;
    expect(ben.room).toMatchObject({ roundResult, winnerUid });
    // A player who leaves is reported to the other process as well.
    const [again, forBenAgain] = [await anna.pay("survival", deck_id), await ben.pay("survival", deck_id)];
    anna.messages = [];
    ben.messages = [];
    await Promise.all([
      anna.enter(again.battle_ticket!, { deck_id }),
      ben.enter(forBenAgain.battle_ticket!, { deck_id }),
    ]);
    await games.until(() => anna.last("round.question"));
    ben.socket!.close(1000);
    await games.until(() => anna.last("game.over"));
    expect(anna.room!.winnerUid).toBe(anna.uid);
  },
);

it("refunds a match whose process has crashed", async () => {
  const games = await openGames();
  const deck_id = await games.deckOf("Capitals");
  const anna = await Learner.signIn(games, "anna");
  const lost = (await anna.pay("turn_duel", deck_id)).battle_ticket!;
  await anna.connect();
  const room_id = await anna.enter(lost, { deck_id, is_ai_mode: true });
  expect(await anna.gems()).toBe(4);
  const next = buildServer(games.server.context, testSigningSettings);
  await next.prepare();
  games.addresses.push(await listen(next));
  await vi.waitFor(async () => expect(await anna.gems()).toBe(10));

  // After reconnecting, the player learns that the match is over. The new ticket stays paid.
  const paid = (await anna.pay("turn_duel", deck_id)).battle_ticket!;
  anna.process = 1;
  await anna.connect();
  anna.join(lost, { deck_id, room_id });
  await games.until(() => anna.last("room_state")?.status === "gameOver");
  expect(await anna.gems()).toBe(4);
  anna.messages = [];
  anna.join(paid, { deck_id });
  await games.until(() => anna.last("match_enqueued"));
});

it("protects matches from players who leave them or have not paid", async () => {
  const games = await openGames();
  const deck_id = await games.deckOf("Capitals");
  const [anna, ben, eve] = [
    await Learner.signIn(games, "anna"),
    await Learner.signIn(games, "ben"),
    await Learner.signIn(games, "eve"),
  ];
  const search = async (learner: Learner) => {
    const ticket = (await learner.pay("turn_duel", deck_id)).battle_ticket!;
    await learner.connect();
    learner.join(ticket, { deck_id });
    await games.until(() => learner.last("match_enqueued"));
    return ticket;
  };
  const missingRoomId = "0123456789ab.gone";

  // Joining a room that does not exist refunds no other match.
  const ticket = await search(eve);
  eve.join(ticket, { deck_id, room_id: missingRoomId });
  await games.until(() => eve.last("room_state"));
  expect(await eve.gems()).toBe(4);
  await anna.enter((await anna.pay("turn_duel", deck_id)).battle_ticket!, { deck_id });
  expect(anna.last("match_found")).toMatchObject({ opponent: { name: "eve" } });
  const { roomId } = eve.last("match_found")!;
  eve.join(ticket, { deck_id, room_id: roomId });
  eve.send({ action: "ready", data: { room_id: roomId } });
  await games.until(() => anna.last("round.question"));
  eve.join(ticket, { deck_id, room_id: missingRoomId });
  await games.until(() => anna.last("game.over"));
  expect(anna.room).toMatchObject({ winnerUid: anna.uid, players: [{ hasLeft: false }, { hasLeft: true }] });
  // The remaining player pays only for rounds that were played: one, or none.
  expect(await anna.gems()).toBeGreaterThan(8);
  expect(await eve.gems()).toBe(4);

  // A player whose gems are no longer reserved is skipped, and the others are matched.
  await withTables<Tables>(games.server.database)
    .updateTable("economy")
    .set({ permanent_gems: 20 })
    .execute();
  for (const one of [anna, ben, eve]) one.messages = [];
  const unpaid = await search(eve);
  await withTables<Tables>(games.server.database)
    .updateTable("game_battles")
    .set({ state: "returned" })
    .where("ticket", "=", unpaid)
    .execute();
  await search(anna);
  await search(ben);
  await games.until(() => anna.last("match_found") && ben.last("match_found"));
  expect(anna.last("match_found")).toMatchObject({ opponent: { name: "ben" } });
});
