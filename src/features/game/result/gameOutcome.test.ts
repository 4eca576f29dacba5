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
    "the server's winner wins with equal counts",
    { mode: "turn_duel", counts: [3, 3], winner: me },
    "victory",
  ],
  [
    "the server's winner wins with fewer correct answers",
    { mode: "survival", counts: [4, 3], winner: rival },
    "defeat",
  ],
  ["equal counts are a draw in roulette", { mode: "roulette", counts: [3, 3], winner: me }, "draw"],
  [
    "equal counts are no draw if the opponent gave up",
    { mode: "roulette", counts: [3, 3], winner: me, currentRound: 2 },
    "victory",
  ],
  [
    "the opponents left while behind",
    { mode: "survival", counts: [1, 0], winner: me, isAlone: true },
    "victory",
  ],
  [
    "the opponents left at equal counts",
    { mode: "survival", counts: [0, 0], winner: me, isAlone: true },
    "left",
  ],
  [
    "a team passes without one of its players",
    { mode: "relay", counts: [0, 1], winner: me, isAlone: true },
    "victory",
  ],
  ["the server names no winner", { mode: "turn_duel", counts: [3, 3], winner: 0 }, "draw"],
  [
    "the server's winner wins with unknown counts",
    { mode: "turn_duel", counts: [-1, -1], winner: me },
    "victory",
  ],
  ["a team loses together", { mode: "relay", counts: [2, 1], winner: 999_000 }, "defeat"],
  ["the third player wins", { mode: "arena", counts: [2, 2, 5], winner: 8 }, "defeat"],
])(
  "finds the outcome of a match: %s",
  (_, { mode, counts, winner, currentRound = 6, isAlone = false }, outcome) => {
    const players = counts.map((correctCount, index) => ({
      uid: [me, rival, 8][index]!,
      correctCount,
      hasLeft: isAlone && index > 0,
    }));
    const rounds = { currentRound, totalRounds: 6, roundResult: {} };
    const room = { ...blankRoom({ mode, winnerUid: winner }), ...rounds, players } as GameRoomSnapshot;
    expect(outcomeOf(room, me)).toBe(outcome);
  },
);

it.each<
  [string, GameMode, { correct?: number[]; wins?: number[]; hasLeft?: true }, winner: Text, other: Text]
>([
  ["the time", "turn_duel", {}, texts.fasterDetail(true), texts.fasterDetail(false)],
  ["the time, with bets", "blind", { wins: [1, 1] }, texts.fasterDetail(true), texts.fasterDetail(false)],
  [
    "the answers, after equally many won rounds",
    "blind",
    { wins: [1, 1], correct: [2, 1] },
    texts.knewMoreDetail(true),
    texts.knewMoreDetail(false),
  ],
  ["the rounds, and not the time", "blind", { wins: [2, 1] }, texts.victoryDetail, texts.defeatDetail],
  ["one has given up", "turn_duel", { hasLeft: true }, texts.leftDetail, texts.forfeitDetail],
])("tells winner and loser what has decided the match: %s", (_, mode, how, winner, other) => {
  const { correct = [2, 2], wins = [0, 0], hasLeft = false } = how;
  const players = [me, rival].map((uid, index) => ({
    ...{ uid, correctCount: correct[index], wins: wins[index], hasLeft: hasLeft && uid === rival },
  }));
  const room = { ...blankRoom({ mode, winnerUid: me }), players } as GameRoomSnapshot;
  expect([commentOn(room, me), commentOn(room, rival)]).toEqual([winner, other]);
});
