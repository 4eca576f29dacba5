import * as v from "valibot";
import { clamp } from "../../text/clamp";
import { snakeCase } from "../../text/keyCase";
import {
  type GameMessage,
  type GamePlayerState,
  type GameRoomState,
  type GameRoundResult,
  gameChannel,
  roomStatuses,
} from "./game";
import { sharedModeRules } from "./gameModes";
import { gameTimes } from "./gameTimes";

/** A game room as its players see it. Server and app build it from the same messages. */
export interface GameRoomSnapshot extends GameRoomState {
  /** "wrong_answer" or "timeout". */
  readonly interceptReason: string;
  /** Everybody who buzzed was wrong. */
  readonly allFailed: boolean;
}

const { room_state: roomState } = gameChannel.fromServer;

export const blankRoom = (values: Partial<GameRoomSnapshot> = {}): GameRoomSnapshot => ({
  ...v.parse(roomState, {}),
  interceptReason: "",
  allFailed: false,
  ...values,
});

/** Nobody has answered, intercepted or buzzed yet. */
const freshRound = {
  roundResult: undefined,
  interceptPlayer: undefined,
  isInterceptStage: false,
  interceptSec: 0,
  interceptReason: "",
  allFailed: false,
} satisfies Partial<GameRoomSnapshot>;

const withPlayer = (
  { players }: GameRoomSnapshot,
  uid: number | null | undefined,
  change: Partial<GamePlayerState>,
) => players.map((player) => (player.uid === uid ? { ...player, ...change } : player));

/** Applies the player's first result. Without one, only the lives that a team shares may change. */
function afterResult(
  player: GamePlayerState,
  { results }: GameRoundResult,
  { mode }: GameRoomSnapshot,
): GamePlayerState {
  const result = results.find(({ uid }) => uid === player.uid);
  if (!result)
    return sharedModeRules[mode].isTeam && results[0] ? { ...player, hp: results[0].hpLeft } : player;
  const withScore = {
    ...player,
    hp: result.hpLeft,
    wins: result.wins,
    askedCount: result.askedCount,
    correctCount: result.correctCount < 0 ? player.correctCount : result.correctCount,
  };
  if (!result.answered) return withScore;
  return {
    ...withScore,
    combo: result.isCorrect ? player.combo + 1 : 0,
    hasAnswered: true,
    confidence: result.confidence,
    timeSpentMs: result.timeSpentMs,
  };
}

/**
 * Applies a message from the server and returns the new room, or the same object if nothing changes. Returns
 * `undefined` if the message needs a room and there is none yet. `now` is the server's time.
 */
export function roomAfter(
  room: GameRoomSnapshot | undefined,
  message: GameMessage,
  now: number,
): GameRoomSnapshot | undefined {
  switch (message.action) {
    case "room_state":
      return { ...message.data, interceptReason: "", allFailed: false };

    case "game.start":
    case "round_start": {
      const { totalRounds, mode } = message.data;
      const base = room ?? blankRoom({ totalRounds: 5, countdown: 15 });
      return {
        ...base,
        status: "starting",
        totalRounds: totalRounds ?? base.totalRounds,
        mode: mode ?? base.mode,
      };
    }

    case "round.bet_start": {
      const { roundIndex, betSec, betDeadline, totalRounds } = message.data;
      const base = room ?? blankRoom({ mode: "blind", totalRounds: 5 });
      return {
        ...base,
        status: "betting",
        currentRound: roundIndex ?? base.currentRound + 1,
        totalRounds: totalRounds ?? base.totalRounds,
        betCountdown: betDeadline > 0 ? clamp(Math.ceil((betDeadline - now) / 1000), 0, betSec) : betSec,
        betDeadline,
        countdown: 0,
        players: base.players.map((player) => ({
          ...player,
          betLocked: false,
          confidence: 0,
          hasAnswered: false,
        })),
        question: undefined,
        roundResult: undefined,
        activePlayer: undefined,
      };
    }

    case "round.question": {
      const { cardId, quizType, stem, options, correctIndexes, explanation, ...round } = message.data;
      const base = room ?? blankRoom({ totalRounds: 5 });
      // The player who buzzed last is not the active one in the next question.
      const activePlayer = sharedModeRules[base.mode].opensWith === "buzzer" ? undefined : base.activePlayer;
      return {
        ...base,
        ...freshRound,
        status: "inRound",
        currentRound: round.roundIndex ?? base.currentRound + 1,
        totalRounds: round.totalRounds ?? base.totalRounds,
        countdown: round.countdownSec,
        betCountdown: 0,
        betDeadline: 0,
        question: { cardId, quizType, stem, options, correctIndexes, explanation },
        players: base.players.map((player) => ({ ...player, hasAnswered: false })),
        activePlayer: round.activePlayer ?? activePlayer,
        spinner: round.spinner ?? base.spinner,
        buzzLockSec: round.buzzLockSec,
      };
    }
  }
  if (!room) return undefined;
  switch (message.action) {
    case "blind.bet_locked": {
      const { uid, level } = message.data;
      return { ...room, players: withPlayer(room, uid, { betLocked: true, confidence: level }) };
    }
    case "player.answered":
      return { ...room, players: withPlayer(room, message.data.uid, { hasAnswered: true }) };
    case "player.left":
      return { ...room, players: withPlayer(room, message.data.uid, { hasLeft: true }) };

    case "round.intercept": {
      const { interceptPlayer, activePlayer, durationSec, reason } = message.data;
      return {
        ...room,
        status: "inRound",
        countdown: durationSec,
        interceptSec: durationSec,
        isInterceptStage: true,
        interceptPlayer,
        interceptReason: reason,
        activePlayer: activePlayer ?? room.activePlayer,
        players: withPlayer(room, interceptPlayer, { hasAnswered: false }),
      };
    }

    case "round.result": {
      const { correctIndexes, explanation } = message.data;
      return {
        ...room,
        status: "roundSettle",
        roundResult: message.data,
        players: room.players.map((player) => afterResult(player, message.data, room)),
        question: room.question && { ...room.question, correctIndexes, explanation },
        isInterceptStage: false,
        interceptSec: 0,
        interceptPlayer: undefined,
        interceptReason: "",
      };
    }

    case "speed.buzzed":
      // After a reconnection, the countdown is what was left to another player.
      return {
        ...room,
        countdown: gameTimes.answer,
        activePlayer: message.data.activePlayer ?? room.activePlayer,
      };
    case "speed.reopen":
      return { ...room, allFailed: message.data.allFailed, activePlayer: undefined };

    case "item.used": {
      const { itemCode, extendSec } = message.data;
      return itemCode === "hourglass" && extendSec
        ? { ...room, countdown: room.countdown + extendSec }
        : room;
    }
    case "game.over":
    case "game_over":
      return { ...room, status: "gameOver", winnerUid: message.data.winnerUid ?? room.winnerUid };

    default:
      return room;
  }
}

const inSnakeCase = (value: unknown): unknown => {
  if (Array.isArray(value)) return value.map(inSnakeCase);
  if (!(value instanceof Object)) return value;
  return Object.fromEntries(
    Object.entries(value).map(([name, member]) => [snakeCase(name), inSnakeCase(member)]),
  );
};

/** The message for a player who enters the room now. */
export function stateOf(room: GameRoomSnapshot): v.InferInput<typeof roomState> {
  const status = Object.entries(roomStatuses).find(([, status]) => status === room.status)?.[0] ?? "IDLE";
  return { ...(inSnakeCase(room) as v.InferInput<typeof roomState>), status };
}
