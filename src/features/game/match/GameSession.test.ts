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
  const { line, session } = game;
  void session.begin();
  await pass(0);
  line.say("match_found", { room_id: "r1", opponent: { name: "AI Momo" } });
  line.say("room_state", { room_id: "r1", mode: "turn_duel", players });
  await pass(1200);
  return game;
}

const question = (card_id: number, more = {}) => ({
  ...{ round_index: 1, card_id, stem: "?", options: ["a", "b"], active_player: 7 },
  ...more,
});

it("resumes the search, or rejoins the room, after each lost connection", async () => {
  const { line, session } = openTestGame();
  void session.begin();
  await pass(0);
  line.drop();
  await pass(1000);
  expect(line.actions).toEqual(["match_join", "match_join"]);

  line.say("match_found", { room_id: "r1", opponent: { name: "" } });
  line.say("room_state", { room_id: "r1", players });
  await pass(1200);
  line.drop();
  await pass(1000);
  // The first "ready" may have been lost.
  line.say("room_state", { room_id: "r1", players });
  expect(line.actions.slice(2)).toEqual(["join_room", "ready", "join_room", "ready"]);
  expect(line.heard.at(-2)?.data).toMatchObject({ room_id: "r1", ticket: "battle ticket", deck_id: 3 });
});

it("rejoins its room after half a minute offline, and gives up when the seat is lost", async () => {
  const { line, session } = await enterRoom();
  line.isAway = true;
  line.drop();
  await pass(30_000);
  expect(session.now).toMatchObject({ connection: "reconnecting", hasLeft: false });
  line.isAway = false;
  await pass(4000);
  expect(session.now.connection).toBe("connected");
  expect(line.actions.at(-1)).toBe("join_room");

  line.isAway = true;
  line.drop();
  await pass(50_000);
  expect(session.now.hasLeft).toBe(true);
});

it("keeps the result when the room is closed and the network fails", async () => {
  const { line, session } = await enterRoom();
  line.say("game.over", { winner_uid: 7 });
  line.drop();
  await pass(1000);
  line.say("room_state", { room_id: "r1", status: "GAME_OVER" });
  line.isAway = true;
  line.drop();
  await pass(60_000);
  expect(session.now).toMatchObject({ hasLeft: false, snapshot: { winnerUid: 7 } });
});

it("ignores messages from old connections, and leaves none open", async () => {
  const { line, session } = await enterRoom();
  line.drop();
  await pass(1000);
  line.say("game.error", { msg: "too late" }, line.connections[0]);
  line.connections[0]!.listener.lost();
  await pass(10_000);
  expect(line.connections).toHaveLength(2);
  expect(session.now.hasLeft).toBe(false);

  const hasty = openTestGame();
  void hasty.session.begin();
  hasty.session.leave();
  await pass(20_000);
  expect(hasty.line.connections.filter(({ isOpen }) => isOpen)).toEqual([]);
});

it("cancels the search once, for whatever reason it ends", async () => {
  const ways: Record<string, (game: ReturnType<typeof openTestGame>) => unknown> = {
    learner: ({ session }) => session.leave(),
    "time is up": () => pass(13_000),
    "the server's own time is up": async ({ line }) => {
      line.say("match_enqueued", { ai_fallback_after_ms: 15_000 });
      await pass(17_900);
      expect(line.actions).toEqual(["match_join"]);
      await pass(100);
    },
  };
  for (const [way, end] of Object.entries(ways)) {
    const game = openTestGame();
    void game.session.begin();
    await pass(0);
    await end(game);
    game.session.leave();
    expect(game.line.actions, way).toEqual(["match_join", "match_cancel"]);
    expect(game.line.connections[0]!.isOpen, way).toBe(false);
  }
});

it("starts with the server's first question, and treats another card as a new round", async () => {
  const { line, session } = await enterRoom();
  await pass(3000);
  expect(session.now).toMatchObject({ phase: "battle", snapshot: { status: "waiting" } });
  line.say("round.question", question(1));
  session.toggleOption(1);
  session.submitAnswer();
  expect(session.now).toMatchObject({ submitted: true, selectedIndexes: [1] });
  line.say("player.answered", { uid: 7 });
  expect(session.now.submitted).toBe(true);
  line.say("round.question", question(2));
  expect(session.now).toMatchObject({ submitted: false, selectedIndexes: [] });
});

it("lets the learner answer again if the answer could not be sent", async () => {
  const { line, session } = await enterRoom();
  line.say("round.question", question(1, { quiz_type: "multiple" }));
  for (const index of [1, 0, 1]) session.toggleOption(index);
  line.isAway = true;
  session.submitAnswer();
  expect(session.now.submitted).toBe(false);
  line.isAway = false;
  session.submitAnswer();
  expect(line.heard.at(-1)).toMatchObject({
    action: "submit_answer",
    data: { room_id: "r1", selected_indexes: [0] },
  });
});

it("repeats an answer that was lost with the connection", async () => {
  const { line, session } = await enterRoom();
  line.say("round.question", question(1));
  session.toggleOption(1);
  session.submitAnswer();
  line.drop();
  await pass(1000);
  const state = { room_id: "r1", status: "IN_ROUND", current_round: 1, question: question(1), players };
  line.say("room_state", state);
  expect(line.heard.at(-1)).toMatchObject({ action: "submit_answer", data: { selected_indexes: [1] } });
  line.say("room_state", { ...state, players: players.map((player) => ({ ...player, has_answered: true })) });
  expect(line.actions.slice(-2)).toEqual(["join_room", "submit_answer"]);
});

it("closes if the room no longer exists", async () => {
  const { line, session } = await enterRoom();
  line.say("room_state", { room_id: "r1", status: "GAME_OVER" });
  expect(session.now.hasLeft).toBe(true);
});
