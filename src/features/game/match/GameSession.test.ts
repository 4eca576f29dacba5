import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { openTestGame, players } from "./openTestGame";

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);

/** Opens a session that has joined its room and is ready. */
async function enterRoom(game = openTestGame()) {
  const { server, session } = game;
  void session.start();
  await pass(0);
  server.send("match_found", { room_id: "r1", opponent: { name: "AI Momo" } });
  server.send("room_state", { room_id: "r1", mode: "turn_duel", players });
  await pass(1200);
  return game;
}

const question = (card_id: number, more = {}) => ({
  ...{ round_index: 1, card_id, stem: "?", options: ["a", "b"], active_player: 7 },
  ...more,
});

it("resumes the search, or rejoins the room, after each lost connection", async () => {
  const { server, session } = openTestGame();
  void session.start();
  await pass(0);
  server.drop();
  await pass(1000);
  expect(server.actions).toEqual(["match_join", "match_join"]);

  server.send("match_found", { room_id: "r1", opponent: { name: "" } });
  server.send("room_state", { room_id: "r1", players });
  await pass(1200);
  server.drop();
  await pass(1000);
  // The first "ready" may have been lost.
  server.send("room_state", { room_id: "r1", players });
  expect(server.actions.slice(2)).toEqual(["join_room", "ready", "join_room", "ready"]);
  expect(server.messages.at(-2)?.data).toMatchObject({ room_id: "r1", ticket: "battle ticket", deck_id: 3 });
});

it("goes on searching after a lost connection, for the whole time", async () => {
  const { server, session } = openTestGame();
  void session.start();
  await pass(9000);
  server.isOffline = true;
  server.drop();
  await pass(20_000);
  expect(session.current).toMatchObject({ connection: "reconnecting", hasLeft: false });
  server.isOffline = false;
  await pass(4000);
  server.send("match_enqueued", { ai_fallback_after_ms: 10_000 });
  await pass(12_000);
  expect(session.current.hasLeft).toBe(false);
  await pass(1000);
  expect(session.current.hasLeft).toBe(true);
});

it("rejoins its room after half a minute offline, and gives up when the seat is lost", async () => {
  const { server, session } = await enterRoom();
  server.isOffline = true;
  server.drop();
  await pass(30_000);
  expect(session.current).toMatchObject({ connection: "reconnecting", hasLeft: false });
  server.isOffline = false;
  await pass(4000);
  expect(session.current.connection).toBe("connected");
  expect(server.actions.at(-1)).toBe("join_room");

  server.isOffline = true;
  server.drop();
  await pass(50_000);
  expect(session.current.hasLeft).toBe(true);
});

it("keeps the result when the room is closed and the network fails", async () => {
  const { server, session } = await enterRoom();
  server.send("game.over", { winner_uid: 7 });
  server.drop();
  await pass(1000);
  server.send("room_state", { room_id: "r1", status: "GAME_OVER" });
  server.isOffline = true;
  server.drop();
  await pass(60_000);
  expect(session.current).toMatchObject({ hasLeft: false, snapshot: { winnerUid: 7 } });
});

it("ignores messages from old connections, and leaves none open", async () => {
  const { server, session } = await enterRoom();
  server.drop();
  await pass(1000);
  server.send("game.error", { msg: "too late" }, server.connections[0]);
  server.connections[0]!.listener.onLost();
  await pass(10_000);
  expect(server.connections).toHaveLength(2);
  expect(session.current.hasLeft).toBe(false);

  const hasty = openTestGame();
  void hasty.session.start();
  hasty.session.leave();
  await pass(20_000);
  expect(hasty.server.connections.filter(({ isOpen }) => isOpen)).toEqual([]);
});

it("cancels the search once, for whatever reason it ends", async () => {
  const ways: Record<string, (game: ReturnType<typeof openTestGame>) => unknown> = {
    learner: ({ session }) => session.leave(),
    "time is up": () => pass(13_000),
    "the server's own time is up": async ({ server }) => {
      server.send("match_enqueued", { ai_fallback_after_ms: 15_000 });
      await pass(17_900);
      expect(server.actions).toEqual(["match_join"]);
      await pass(100);
    },
  };
  for (const [way, end] of Object.entries(ways)) {
    const game = openTestGame();
    void game.session.start();
    await pass(0);
    await end(game);
    game.session.leave();
    expect(game.server.actions, way).toEqual(["match_join", "match_cancel"]);
    expect(game.server.connections[0]!.isOpen, way).toBe(false);
  }
});

it("starts with the server's first question, and treats another card as a new round", async () => {
  const { server, session } = await enterRoom();
  await pass(3000);
  expect(session.current).toMatchObject({ phase: "battle", snapshot: { status: "waiting" } });
  server.send("round.question", question(1));
  session.toggleOption(1);
  session.submitAnswer();
  expect(session.current).toMatchObject({ submitted: true, selectedIndexes: [1] });
  server.send("player.answered", { uid: 7 });
  expect(session.current.submitted).toBe(true);
  server.send("round.question", question(2));
  expect(session.current).toMatchObject({ submitted: false, selectedIndexes: [] });
});

it("lets the learner answer again if the answer could not be sent", async () => {
  const { server, session } = await enterRoom();
  server.send("round.question", question(1, { quiz_type: "multiple" }));
  for (const index of [1, 0, 1]) session.toggleOption(index);
  server.isOffline = true;
  session.submitAnswer();
  expect(session.current.submitted).toBe(false);
  server.isOffline = false;
  session.submitAnswer();
  expect(server.messages.at(-1)).toMatchObject({
    action: "submit_answer",
    data: { room_id: "r1", selected_indexes: [0] },
  });
});

it("repeats an answer that was lost with the connection", async () => {
  const { server, session } = await enterRoom();
  server.send("round.question", question(1));
  session.toggleOption(1);
  session.submitAnswer();
  server.drop();
  await pass(1000);
  const state = { room_id: "r1", status: "IN_ROUND", current_round: 1, question: question(1), players };
  server.send("room_state", state);
  expect(server.messages.at(-1)).toMatchObject({ action: "submit_answer", data: { selected_indexes: [1] } });
  server.send("room_state", {
    ...state,
    players: players.map((player) => ({ ...player, has_answered: true })),
  });
  expect(server.actions.slice(-2)).toEqual(["join_room", "submit_answer"]);
});

it("closes if the room no longer exists", async () => {
  const { server, session } = await enterRoom();
  server.send("room_state", { room_id: "r1", status: "GAME_OVER" });
  expect(session.current.hasLeft).toBe(true);
});
