import { expect, it } from "vitest";
import type { GamePlayerRoundResult } from "../../../../core/net/contract/game";
import { reasonOfRound } from "./reasonOfRound";

it.each([
  ["only one was right", [true, 1], [false, 3], 1, "onlyOneKnew"],
  ["both right, one higher bet", [true, 1], [true, 2], 2, "higherBet"],
  ["both right, equal bets", [true, 2], [true, 2], 1, "fasterAnswer"],
  ["both wrong, one lower bet", [false, 1], [false, 3], 1, "lowerBet"],
  ["both wrong, equal bets", [false, 2], [false, 2], 0, undefined],
] as const)("explains why a player has won the round: %s", (_, mine, theirs, winnerUid, reason) => {
  const results = [mine, theirs].map(([isCorrect, confidence], index) => {
    return { uid: index + 1, isCorrect, confidence } as GamePlayerRoundResult;
  });
  expect(reasonOfRound({ winnerUid, results })).toBe(reason);
});
