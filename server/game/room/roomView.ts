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

/** The state of the room for a player who connects now. Countdowns are shortened to the time that is left. */
export function stateFor(room: GameRoom, uid: Uid, now: number) {
  const { phase, snapshot } = room;
  const remainingMs = phase.until - times.grace - now;
  // With the full time, the phone would spin the wheel again.
  const maxCountdown = snapshot.countdown - (sharedModeRules[room.mode].opensWith === "wheel" ? 1 : 0);
  return stateOf({
    ...snapshot,
    players: snapshot.players.map((player) => ({
      ...player,
      ...(player.uid === uid && { confidence: room.bets.get(uid) ?? player.confidence }),
      isReady: room.seats.find((seat) => seat.uid === player.uid)?.isReady ?? false,
    })),
    countdown:
      phase.name === "answering"
        ? clamp(seconds(remainingMs), 1, maxCountdown)
        : phase.name === "spinning"
          ? maxCountdown
          : snapshot.countdown,
    betCountdown: phase.name === "betting" ? seconds(snapshot.betDeadline - now) : 0,
    buzzLockSec: phase.name === "buzzing" ? seconds(remainingMs - times.buzz) : 0,
    interceptSec: snapshot.isInterceptStage ? clamp(seconds(remainingMs), 1, snapshot.interceptSec) : 0,
    winnerUid: phase.name === "over" ? winnerFor(room, uid) : undefined,
  });
}

/** The winner that a player is shown. In team mode, that is the player, or `theDeck` if the team lost. */
export function winnerFor({ mode, winner, seats }: GameRoom, uid: Uid): Uid {
  if (!sharedModeRules[mode].isTeam) return winner;
  const seat = seats.find((one) => one.uid === uid);
  return seat && seat.lives > 0 && !seat.isOut ? uid : theDeck;
}
