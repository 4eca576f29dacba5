import type { ReactNode } from "react";
import type { GameRoomSnapshot } from "../../../core/net/contract/GameRoomSnapshot";
import type {
  GamePlayerRoundResult,
  GamePlayerState,
  GameRoundQuestion,
} from "../../../core/net/contract/game";
import { gameTimes } from "../../../core/net/contract/gameTimes";
import { type Atom, atom } from "../../../core/state/atom";
import type { Container } from "../../../core/state/createContainer";
import type { Text } from "../../../core/text/Text";
import type { Clock } from "../../../platform/Clock";
import { deviceHaptics } from "../../../platform/Haptics";
import type { GameAction } from "../match/GameSession";
import type { GameSessionState } from "../match/GameSessionState";
import type { GameVoiceEvent } from "../sound/announcements";
import type { GameSounds } from "../sound/gameSounds";

/** In seconds. */
export interface Countdown {
  readonly left: number;
  readonly total: number;
}

/** What `GameBattle` provides to the controller of its mode. */
export interface GameModeHost {
  readonly container: Container;
  readonly myUid: number;
  readonly sounds: GameSounds;
  readonly clock: Clock;
  /** The full time to answer a question. */
  readonly answerSeconds: number;
  readonly state: () => GameSessionState;
  readonly countdown: Atom<Countdown>;
  /** Restarts the countdown. */
  startCountdown(seconds: number): void;
  /** Runs `action` after `ms`, unless the match is left before or the returned function is called. */
  after(ms: number, action: () => void): () => void;
  showAnswerExplanation(question: GameRoundQuestion, how: { isTimedOut: boolean }): void;
  /** Sends an action of the learner. If that fails, the learner is told, and it returns false. */
  act(action: GameAction): boolean;
  /** Sends an action that the learner has not taken. Errors are ignored. */
  sendAction(action: GameAction): void;
}

type OthersVoices = Readonly<Record<"turn" | "correct" | "wrong", GameVoiceEvent>>;

const lastSeconds = 3;

/**
 * Controls a round in which all players answer, and what is shown of it. The controllers of other modes
 * override what is different there.
 */
export class GameModeController {
  /** State of the mode that is not in the room. The page renders again when it changes. */
  readonly state: Atom<unknown> = atom(undefined);
  readonly myUid: number;
  /** Announcements about the other players. */
  protected readonly voices: OthersVoices = { turn: "oppTurn", correct: "oppCorrect", wrong: "oppWrong" };

  constructor(protected readonly host: GameModeHost) {
    this.myUid = host.myUid;
  }

  /** The players who may answer now. `undefined` means all. */
  answerers(_room: GameRoomSnapshot): readonly number[] | undefined {
    return undefined;
  }

  isMine(room: GameRoomSnapshot): boolean {
    return this.answerers(room)?.includes(this.host.myUid) ?? true;
  }

  /** Whether the learner was wrong and others may still answer. */
  hasMissed({ isInterceptStage, interceptPlayer }: GameRoomSnapshot): boolean {
    return isInterceptStage && interceptPlayer !== this.myUid;
  }

  /** Called once per round, when its question arrives. */
  onRoundStarted(room: GameRoomSnapshot) {
    this.host.startCountdown(room.countdown < 1 ? gameTimes.answer : room.countdown);
    const isMine = this.isMine(room);
    if (isMine) deviceHaptics.lightImpact();
    this.host.sounds.announce(isMine ? "yourTurn" : this.voices.turn);
  }

  onCountdownTick(secondsLeft: number) {
    const isLate = secondsLeft > 0 && secondsLeft <= lastSeconds;
    if (isLate && !this.host.state().submitted) this.host.sounds.playSfx("countdown");
  }

  /** Called for each change of the room, before the other callbacks. */
  onRoomChanged(_room: GameRoomSnapshot, _previous: GameRoomSnapshot | undefined) {}

  /** Called when another player may answer after a mistake. */
  onInterceptStarted(room: GameRoomSnapshot) {
    this.host.startCountdown(room.interceptSec < 1 ? gameTimes.intercept : room.interceptSec);
  }

  /** Called once per round, when its result arrives. */
  onRoundSettled(room: GameRoomSnapshot) {
    const { sounds } = this.host;
    const result = judgedResult(room, this);
    if (!room.question || !result) return;
    const isMine = result.uid === this.myUid;
    if (result.isCorrect) sounds.announce(isMine ? "correct" : this.voices.correct, "toneCorrect");
    else {
      sounds.announce(!result.answered ? "timeout" : isMine ? "wrong" : this.voices.wrong, "toneWrong");
      // While there is no solution, a teammate may still try the question.
      if (isMine && room.question.correctIndexes.length > 0)
        this.host.showAnswerExplanation(room.question, { isTimedOut: !result.answered });
    }
  }

  /** Stops timers. */
  dispose() {}

  /** Shown above the question. */
  banner(_room: GameRoomSnapshot): ReactNode {
    return undefined;
  }

  /** Shown in place of the question. */
  stage(_room: GameRoomSnapshot): ReactNode {
    return undefined;
  }

  /** Covers the question, or the stage. */
  overlay(_room: GameRoomSnapshot): ReactNode {
    return undefined;
  }

  /** Shown beside a player's name. */
  badge(_player: GamePlayerState): ReactNode {
    return undefined;
  }

  /** Replaces the seconds below the question, if they are not the time to answer. */
  timeHint(_secondsLeft: number): Text | undefined {
    return undefined;
  }

  /** Shown with the question while it is nobody's turn. */
  waitingHint(_room: GameRoomSnapshot): Text | undefined {
    return undefined;
  }

  /** `undefined` before the first question. */
  protected activePlayer({ players, activePlayer }: GameRoomSnapshot) {
    return players.find(({ uid }) => uid === activePlayer);
  }
}

/**
 * The result that the phone announces: the learner's own, or else that of the player whose turn it was.
 * `undefined` until the round is over.
 */
export function judgedResult(
  room: GameRoomSnapshot,
  mode: GameModeController,
): GamePlayerRoundResult | undefined {
  if (room.status !== "roundSettle") return undefined;
  const judgedUid = mode.isMine(room) ? mode.myUid : mode.answerers(room)?.[0];
  return room.roundResult?.results.find(({ uid }) => uid === judgedUid);
}
