import { afterEach, beforeEach, expect, it, vi } from "vitest";
import type { GameMode } from "../../../core/net/contract/gameModes";
import { GameBattle } from "../battle/GameBattle";
import { me, openTestGame, players, rival } from "../match/openTestGame";
import { BlindModeController } from "./blind/BlindModeController";
import { RelayModeController } from "./relay/RelayModeController";
import { RouletteModeController } from "./roulette/RouletteModeController";
import { landingField, turnsTo, wheelFields } from "./roulette/wheelTurn";
import { SpeedModeController } from "./speed/SpeedModeController";

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);

/** Starts a match, up to the moment before its first question. */
async function play<Controller>(mode: GameMode, Kind: new (...given: never[]) => Controller) {
  const { server, container, session, sounds } = openTestGame(mode);
  const battle = new GameBattle(container, session);
  void session.start();
  await pass(0);
  server.send("match_found", { room_id: "r1", opponent: { name: "AI Momo" } });
  server.send("room_state", { room_id: "r1", mode, players });
  await pass(5000);
  sounds.length = 0;
  server.messages.length = 0;
  const controller = battle.controller as Controller;
  expect(controller).toBeInstanceOf(Kind);
  const sendQuestion = (round: number, more: object) =>
    server.send("round.question", {
      ...{ round_index: round, card_id: round, stem: "?", options: ["a", "b"], active_player: 0 },
      ...more,
    });
  const sendResult = (lines: readonly [uid: number, isRight: boolean][], more = {}) =>
    server.send("round.result", {
      correct_indexes: [0],
      results: lines.map(([uid, is_correct]) => ({ uid, is_correct, correct_count: Number(is_correct) })),
      ...more,
    });
  /** The messages that the phone has sent since the last call. */
  const takeMessages = () =>
    server.messages
      .splice(0)
      .map(({ action, data: { room_id, time_spent_ms, ...data } }) => ({ action, ...data }));
  /** The sounds that were played since the last call. */
  const takeSounds = () => sounds.splice(0);
  return {
    server,
    container,
    battle,
    controller,
    sendQuestion,
    sendResult,
    takeMessages,
    takeSounds,
  };
}

it.each([
  [3, false, 7],
  [4, true, 0],
  [1, true, 2],
])("stops the wheel of round %i at a field of the player who answers", (round, isMine, field) => {
  expect(landingField(round, isMine)).toBe(field);
  // The middle of the field is at the top after the turn.
  const middle = (turnsTo(field) + (field + 0.5) / wheelFields) % 1;
  expect(middle % 1).toBeCloseTo(0);
  expect(Math.floor(turnsTo(field))).toBe(4);
});

it("spins the wheel by itself, and lets the learner answer once it has stopped", async () => {
  const { battle, controller, sendQuestion, sendResult, takeMessages, takeSounds } = await play(
    "roulette",
    RouletteModeController,
  );
  sendQuestion(1, { active_player: me, spinner: me });
  expect(controller.wheel).toMatchObject({ landing: 2, isMySpin: true, secondsLeft: 4, isSpinning: false });
  battle.onOptionTapped(0);
  await pass(4000);
  expect(controller.wheel?.isSpinning).toBe(true);
  controller.spin();
  await pass(2700);
  expect(controller.wheel).toBeUndefined();
  expect(takeSounds()).toEqual(["flipSoft", "yourRound", "wheelSpin", "wheelLand", "yourTurn"]);
  battle.onOptionTapped(0);
  sendResult([[me, true]]);
  expect(takeMessages()).toEqual([
    { action: "wheel_done", round_index: 1 },
    { action: "submit_answer", round_index: 1, selected_indexes: [0] },
  ]);
  expect(takeSounds()).toEqual(["uiClick", "toneCorrect correct"]);
});

it("lets the other player answer after the learner's mistake", async () => {
  const { server, battle, sendQuestion, sendResult, takeMessages, takeSounds } = await play(
    "roulette",
    RouletteModeController,
  );
  sendQuestion(2, { active_player: me, spinner: rival });
  await pass(4700);
  battle.onOptionTapped(1);
  takeSounds();
  server.send("round.intercept", { intercept_player: rival, duration_sec: 5, reason: "wrong_answer" });
  battle.onOptionTapped(0);
  sendResult(
    [
      [me, false],
      [rival, true],
    ],
    { intercept_player: rival },
  );
  expect(takeSounds()).toEqual(["toneWrong wrong oppTurn", "toneCorrect oppCorrect"]);
  expect(takeMessages().filter(({ action }) => action === "submit_answer")).toHaveLength(1);
});

it("stops the wheel at once when the learner may answer after the other player", async () => {
  const { server, container, battle, controller, sendQuestion, takeMessages } = await play(
    "roulette",
    RouletteModeController,
  );
  sendQuestion(1, { active_player: rival, spinner: me });
  await pass(5000);
  server.send("round.intercept", { intercept_player: me, duration_sec: 5, reason: "timeout" });
  expect(controller.wheel).toBeUndefined();
  expect(container.get(battle.countdown)).toEqual({ left: 5, total: 5 });
  battle.onOptionTapped(0);
  expect(takeMessages()).toEqual([{ action: "submit_answer", round_index: 1, selected_indexes: [0] }]);
});

it("holds back a result until the wheel has stopped, and starts a new wheel in each round", async () => {
  const { controller, sendQuestion, sendResult, takeSounds } = await play("roulette", RouletteModeController);
  sendQuestion(1, { active_player: rival, spinner: me });
  await pass(4500);
  takeSounds();
  sendResult([[rival, true]]);
  expect(takeSounds()).toEqual([]);
  await pass(2200);
  expect(takeSounds()).toEqual(["wheelLand", "toneCorrect oppCorrect"]);
  sendQuestion(2, { active_player: me, spinner: me });
  sendQuestion(3, { active_player: me, spinner: rival });
  expect(controller.wheel).toMatchObject({ round: 3, isMySpin: false, secondsLeft: 2 });
});

it("tells the server again after a reconnection that the wheel has stopped", async () => {
  const { server, controller, sendQuestion, takeMessages } = await play("roulette", RouletteModeController);
  const question = { card_id: 1, stem: "?", options: ["a", "b"] };
  const state = { room_id: "r1", mode: "roulette", status: "IN_ROUND", players, question } as const;
  sendQuestion(1, { active_player: me, spinner: me });
  server.isOffline = true;
  await pass(6700);
  server.isOffline = false;
  server.send("room_state", { ...state, current_round: 1, active_player: me, countdown: 14 });
  expect(controller.wheel).toBeUndefined();
  expect(takeMessages()).toEqual([{ action: "wheel_done", round_index: 1 }]);
});

it("starts the time of a turn anew if a reconnection has hidden the end of the previous one", async () => {
  const question = { card_id: 1, stem: "?", options: ["a", "b"] };
  const state = { room_id: "r1", status: "IN_ROUND", current_round: 1, players, question } as const;
  const relay = await play("relay", RelayModeController);
  relay.sendQuestion(1, { active_player: rival });
  await pass(14_000);
  relay.server.send("room_state", { ...state, mode: "relay", active_player: me, countdown: 13 });
  expect(relay.container.get(relay.battle.countdown)).toEqual({ left: 13, total: 13 });

  const speed = await play("speed", SpeedModeController);
  speed.server.send("room_state", { ...state, mode: "speed", active_player: rival, countdown: 1 });
  speed.server.send("speed.reopen", { failed_uid: rival, all_failed: false });
  speed.server.send("speed.buzzed", { active_player: me });
  expect(speed.container.get(speed.battle.countdown)).toEqual({ left: 15, total: 15 });
});

it("lets the first to buzz answer, and the others after a mistake", async () => {
  const { server, battle, controller, sendQuestion, sendResult, takeMessages, takeSounds } = await play(
    "speed",
    SpeedModeController,
  );
  sendQuestion(1, { buzz_lock_sec: 3 });
  controller.buzz();
  battle.onOptionTapped(0);
  await pass(3000);
  expect(controller.current.phase).toBe("buzzing");
  expect(takeSounds()).toEqual([
    "flipSoft",
    "countdownBeep",
    "countdownBeep",
    "countdownBeep",
    "buzzerReady buzzUnlock",
  ]);
  controller.buzz();
  controller.buzz();
  server.send("speed.buzzed", { active_player: me });
  battle.onOptionTapped(1);
  server.send("speed.reopen", { failed_uid: me, all_failed: false });
  controller.buzz();
  expect(takeMessages()).toEqual([
    { action: "buzz_in", round_index: 1 },
    { action: "submit_answer", round_index: 1, selected_indexes: [1] },
  ]);
  expect(takeSounds()).toEqual(["buzzerHit", "buzzerHit buzzSuccess", "uiClick", "toneWrong wrong"]);
  server.send("speed.buzzed", { active_player: rival });
  sendResult([
    [me, false],
    [rival, true],
  ]);
  expect(takeSounds()).toEqual(["buzzOther", "toneCorrect oppCorrect"]);

  // The last player to answer must not be active in the next round.
  sendQuestion(2, { active_player: undefined, buzz_lock_sec: 0 });
  battle.onOptionTapped(0);
  expect(takeMessages()).toEqual([]);
  controller.buzz();
  expect(takeMessages()).toEqual([{ action: "buzz_in", round_index: 2 }]);
});

it("accepts one bet per round, and another one only if the first could not be sent", async () => {
  const { server, container, battle, controller, sendQuestion, takeMessages } = await play(
    "blind",
    BlindModeController,
  );
  server.send("round.bet_start", { round_index: 1, bet_sec: 5, bet_deadline: Date.now() + 90_000 });
  expect(container.get(battle.countdown)).toEqual({ left: 5, total: 5 });
  server.isOffline = true;
  controller.placeBet(2);
  expect(controller.bet).toBe(0);
  server.isOffline = false;
  controller.placeBet(3);
  controller.placeBet(1);
  expect(takeMessages()).toEqual([{ action: "place_bet", round_index: 1, level: 3 }]);
  sendQuestion(1, {});
  controller.placeBet(1);
  battle.onOptionTapped(0);
  expect(takeMessages()).toEqual([{ action: "submit_answer", round_index: 1, selected_indexes: [0] }]);
});
