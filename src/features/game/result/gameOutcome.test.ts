import { expect, it } from "vitest";
import { blankRoom, type GameRoomSnapshot } from "../../../core/net/contract/GameRoomSnapshot";
import type { GameMode } from "../../../core/net/contract/gameModes";
import type { Text } from "../../../core/text/Text";
import { me, rival } from "../match/openTestGame";
import { texts } from "../texts";
import { commentOn, type GameMatchOutcome, outcomeOf } from "./gameOutcome";

it.each<
  [
    string,
    { mode: GameMode; counts: number[]; winner: number; currentRound?: number; isAlone?: true },
    GameMatchOutcome,
  ]
>([
  [
    "a named winner wins, also with as many answers",
    { mode: "turn_duel", counts: [3, 3], winner: me },
    "victory",
  ],
  ["and with fewer", { mode: "survival", counts: [4, 3], winner: rival }, "defeat"],
  ["in roulette as many answers are a draw", { mode: "roulette", counts: [3, 3], winner: me }, "draw"],
  [
    "but not where the other has given up",
    { mode: "roulette", counts: [3, 3], winner: me, currentRound: 2 },
    "victory",
  ],
  ["who stays knew more", { mode: "survival", counts: [1, 0], winner: me, isAlone: true }, "victory"],
  ["who stays knew nothing", { mode: "survival", counts: [0, 0], winner: me, isAlone: true }, "left"],
  ["a team passes without one", { mode: "relay", counts: [0, 1], winner: me, isAlone: true }, "victory"],
  ["nobody is named", { mode: "turn_duel", counts: [3, 3], winner: 0 }, "draw"],
  ["unknown counts don't hide the winner", { mode: "turn_duel", counts: [-1, -1], winner: me }, "victory"],
  [
    "a team that failed has lost against the deck",
    { mode: "relay", counts: [2, 1], winner: 999_000 },
    "defeat",
  ],
  ["one of many", { mode: "arena", counts: [2, 2, 5], winner: 8 }, "defeat"],
])("tells who has won: %s", (_, { mode, counts, winner, currentRound = 6, isAlone = false }, outcome) => {
  const players = counts.map((correctCount, index) => ({
    uid: [me, rival, 8][index]!,
    correctCount,
    hasLeft: isAlone && index > 0,
  }));
  const rounds = { currentRound, totalRounds: 6, roundResult: {} };
  const room = { ...blankRoom({ mode, winnerUid: winner }), ...rounds, players } as GameRoomSnapshot;
  expect(outcomeOf(room, me)).toBe(outcome);
});

it.each<
  [string, GameMode, { correct?: number[]; wins?: number[]; hasLeft?: true }, winner: Text, other: Text]
>([
  ["the time", "turn_duel", {}, texts.fasterDetail(true), texts.fasterDetail(false)],
  ["the time, with bets", "blind", { wins: [1, 1] }, texts.fasterDetail(true), texts.fasterDetail(false)],
  [
    "the answers, where each has won as many rounds",
    "blind",
    { wins: [1, 1], correct: [2, 1] },
    texts.knewMoreDetail(true),
    texts.knewMoreDetail(false),
  ],
  ["the rounds, and not the time", "blind", { wins: [2, 1] }, texts.victoryDetail, texts.defeatDetail],
  ["one has given up", "turn_duel", { hasLeft: true }, texts.leftDetail, texts.forfeitDetail],
])("tells the winner and the other what has decided: %s", (_, mode, how, winner, other) => {
  const { correct = [2, 2], wins = [0, 0], hasLeft = false } = how;
  const players = [me, rival].map((uid, index) => ({
    ...{ uid, correctCount: correct[index], wins: wins[index], hasLeft: hasLeft && uid === rival },
  }));
  const room = { ...blankRoom({ mode, winnerUid: me }), players } as GameRoomSnapshot;
  expect([commentOn(room, me), commentOn(room, rival)]).toEqual([winner, other]);
});
