import { type GameRoomSnapshot, stateOf } from "../../../src/core/net/contract/GameRoomSnapshot";
import { sharedModeRules } from "../../../src/core/net/contract/gameModes";
import { clamp } from "../../../src/core/text/clamp";
import { theDeck } from "./aiPlayers";
import type { GameRoom, Seat, Uid } from "./GameRoom";
import { seconds, times } from "./times";

export const playerOf = ({ uid, name, lives, isReady }: Seat): GameRoomSnapshot["players"][number] => ({
  uid,
  name,
  avatar: "",
  hp: lives,
  combo: 0,
  isReady,
  hasAnswered: false,
  confidence: 0,
  betLocked: false,
  timeSpentMs: 0,
  correctCount: 0,
  askedCount: 0,
  wins: 0,
  hasLeft: false,
});

/** The room for somebody who comes now, with what is left of its times. */
export function stateFor(room: GameRoom, uid: Uid, now: number) {
  const { phase, snapshot } = room;
  const left = phase.until - times.grace - now;
  return stateOf({
    ...snapshot,
    players: snapshot.players.map((player) => ({
      ...player,
      ...(player.uid === uid && { confidence: room.bets.get(uid) ?? player.confidence }),
      isReady: room.seats.find((seat) => seat.uid === player.uid)?.isReady ?? false,
    })),
    countdown: phase.name === "answering" ? clamp(seconds(left), 1, snapshot.countdown) : snapshot.countdown,
    betCountdown: phase.name === "betting" ? seconds(snapshot.betDeadline - now) : 0,
    buzzLockSec: phase.name === "buzzing" ? seconds(left - times.buzz) : 0,
    interceptSec: snapshot.isInterceptStage ? clamp(seconds(left), 1, snapshot.interceptSec) : 0,
    winnerUid: phase.name === "over" ? winnerFor(room, uid) : undefined,
  });
}

/** Whom the learner is told as the winner. All of a team win, or none does. */
export function winnerFor({ mode, winner, seats }: GameRoom, uid: Uid): Uid {
  if (!sharedModeRules[mode].isTeam) return winner;
  const seat = seats.find((one) => one.uid === uid);
  return seat && seat.lives > 0 && !seat.isOut ? uid : theDeck;
}
