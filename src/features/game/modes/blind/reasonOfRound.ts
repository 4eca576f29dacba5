import type { GameRoundResult } from "../../../../core/net/contract/game";

/** Why a player has won a round with bets. `undefined` if nobody has. */
export function reasonOfRound({ winnerUid, results }: Pick<GameRoundResult, "winnerUid" | "results">) {
  const winner = results.find(({ uid }) => uid === winnerUid);
  const loser = results.find(({ uid }) => uid !== winnerUid);
  if (!winner) return undefined;
  if (!loser || winner.isCorrect !== loser.isCorrect) return "onlyOneKnew";
  if (winner.confidence !== loser.confidence) return winner.isCorrect ? "higherBet" : "lowerBet";
  return "fasterAnswer";
}
