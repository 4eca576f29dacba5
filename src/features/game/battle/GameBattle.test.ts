import { afterEach, beforeEach, expect, it, vi } from "vitest";
import type { AppDatabase } from "../../../core/db/engine/AppDatabase";
import { openTestCollection } from "../../../core/db/setup/openTestCollection";
import { ApiException } from "../../../core/net/ApiException";
import { finishBattle, type GamePlayerState } from "../../../core/net/contract/game";
import { EnergyProfileNotifier } from "../../economy/EnergyProfileNotifier";
import { addTestCards } from "../../schedule/addTestCards";
import { reviewJobs } from "../../schedule/submitReview";
import { me, openTestGame, players, rival } from "../match/openTestGame";
import { accuracyOf } from "../result/gameReport";
import { GameBattle } from "./GameBattle";
import { reviewFromGame } from "./reviewFromGame";

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);

async function openBattle(mode: Parameters<typeof openTestGame>[0] = "turn_duel") {
  const { server, container, session } = openTestGame(mode);
  const battle = new GameBattle(container, session);
  void session.start();
  await pass(0);
  server.send("match_found", { room_id: "r1", opponent: { name: "AI Momo" } });
  server.send("room_state", { room_id: "r1", mode, players });
  const sendQuestion = (round_index: number, active_player: number, more = {}) =>
    server.send("round.question", {
      ...{ round_index, active_player, card_id: round_index, stem: "?", options: ["a", "b"] },
      ...more,
    });
  const sendResult = (uid: number, isRight: boolean, correct_count: number) =>
    server.send("round.result", {
      correct_indexes: [0],
      results: [
        {
          ...{ uid, is_correct: isRight, correct_count, asked_count: 1 },
          ...{ time_spent_ms: 2000, answer_indexes: [isRight ? 0 : 1] },
        },
      ],
    });
  const sentAnswers = () =>
    server.messages.filter(({ action }) => action === "submit_answer").map(({ data }) => data);
  return { server, container, session, battle, sendQuestion, sendResult, sentAnswers };
}

it("plays a turn duel without mistakes, and shows the rewards that the server has granted", async () => {
  const { server, container, session, battle, sendQuestion, sendResult, sentAnswers } = await openBattle();
  server.responses[finishBattle.path] = () => ({ gainedXp: 10, userXp: 30, userLevel: 1, rewardEnergy: 0 });
  sendQuestion(1, me);
  battle.onOptionTapped(0);
  battle.onOptionTapped(1);
  sendResult(me, true, 1);
  sendQuestion(2, rival);
  battle.onOptionTapped(0);
  await pass(20_000);
  sendResult(rival, false, 0);
  expect(sentAnswers()).toMatchObject([{ selected_indexes: [0] }]);

  server.send("game.over", { winner_uid: me });
  await pass(0);
  const { answered, answerMs } = container.get(battle.tally);
  const [{ correctCount, askedCount }] = session.current.snapshot!.players as [GamePlayerState];
  expect({ accuracy: accuracyOf(correctCount, askedCount), answered, answerMs }).toEqual({
    accuracy: 1,
    answered: 1,
    answerMs: 2000,
  });
  expect(container.get(battle.reward)).toMatchObject({ gainedXp: 10 });
  expect(container.get(EnergyProfileNotifier).userXp).toBe(30);
});

it("sends the selected options when the time is up, even if there are none, and explains mistakes", async () => {
  const { container, battle, sendQuestion, sendResult, sentAnswers } = await openBattle("survival");
  sendQuestion(1, 0);
  await pass(15_000);
  sendQuestion(2, 0, { quiz_type: "multiple" });
  battle.onOptionTapped(1);
  await pass(15_000);
  expect(sentAnswers()).toMatchObject([{ selected_indexes: [] }, { selected_indexes: [1] }]);
  sendResult(me, false, 0);
  await pass(1000);
  expect(container.get(battle.explanation)?.mistake).toEqual({ isTimedOut: false });
  sendQuestion(3, 0);
  expect(container.get(battle.explanation)).toBeUndefined();
});

it("lets only champion and challenger answer in arena mode", async () => {
  const { battle, sendQuestion, sentAnswers } = await openBattle("arena");
  sendQuestion(1, rival, { spinner: me });
  battle.onOptionTapped(0);
  sendQuestion(2, rival, { spinner: 8 });
  battle.onOptionTapped(0);
  expect(sentAnswers()).toHaveLength(1);
});

it("adds no XP if the server refuses it", async () => {
  const { server, container, battle, sendQuestion } = await openBattle();
  server.responses[finishBattle.path] = () => {
    throw new ApiException(3003, "not played");
  };
  const before = container.get(EnergyProfileNotifier);
  sendQuestion(1, me);
  server.send("game.over", { winner_uid: me });
  await pass(30_000);
  expect(container.get(battle.reward)).toBeNull();
  expect(container.get(EnergyProfileNotifier)).toEqual(before);
});

it("reports after a while that the rewards are unknown, and shows them once the network is back", async () => {
  const { server, container, battle, sendQuestion } = await openBattle();
  server.responses[finishBattle.path] = () => ({ gainedXp: 10, userXp: 30, userLevel: 1, rewardEnergy: 0 });
  sendQuestion(1, me);
  server.isOffline = true;
  server.send("game.over", { winner_uid: me });
  await pass(19_000);
  expect(container.get(battle.reward)).toBeUndefined();
  await pass(2000);
  expect(container.get(battle.reward)).toBeNull();
  server.isOffline = false;
  await pass(10_000);
  expect(container.get(battle.reward)).toMatchObject({ gainedXp: 10 });
});

it("stores an answer as an extra review of the learner's own card", async () => {
  vi.useRealTimers();
  const database: AppDatabase = await openTestCollection(reviewJobs);
  await addTestCards(database, [
    { type: 2, queue: 2, ivl: 10 },
    { type: 2, queue: -1, ivl: 10 },
  ]);
  const now = new Date("2026-03-09T10:00:00").getTime();
  const answer = { isCorrect: false, timeSpentMs: 2000 };
  for (const noteGuid of ["guid 1", "guid 2", "somebody else's"])
    await reviewFromGame(database, { noteGuid, cardOrd: 0 }, answer, now);
  expect(await database.runSelect("SELECT cid, ease, time, is_extra FROM revlog")).toEqual([
    { cid: 1, ease: 1, time: 2000, is_extra: 1 },
  ]);
});
