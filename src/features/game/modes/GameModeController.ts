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
import type { GameDeed } from "../match/GameSession";
import type { GameSessionState } from "../match/GameSessionState";
import type { GameVoiceEvent } from "../sound/announcements";
import type { GameSounds } from "../sound/gameSounds";

/** In seconds. */
export interface Countdown {
  readonly left: number;
  readonly total: number;
}

/** What the battle does for the rules of its mode. */
export interface GameModeHost {
  readonly container: Container;
  readonly myUid: number;
  readonly sounds: GameSounds;
  readonly clock: Clock;
  /** For a whole round. */
  readonly answerSeconds: number;
  readonly state: () => GameSessionState;
  readonly countdown: Atom<Countdown>;
  /** The time to answer, from now on. */
  startCountdown(seconds: number): void;
  /** Ends with the game, or when what comes back is called. */
  after(ms: number, action: () => void): () => void;
  showAnswerExplanation(question: GameRoundQuestion, how: { isTimedOut: boolean }): void;
  /** What the learner does. They hear where it could not go out, and can do it again. */
  act(deed: GameDeed): boolean;
  /** What the phone says by itself. */
  tell(deed: GameDeed): void;
}

type OthersVoices = Readonly<Record<"turn" | "correct" | "wrong", GameVoiceEvent>>;

const lastSeconds = 3;

/** A round where everybody answers, and what is seen of it. Other modes say what is different with them. */
export class GameModeController {
  /** What a mode knows beside the room. Screens follow it. */
  readonly state: Atom<unknown> = atom(undefined);
  readonly myUid: number;
  /** What is said of the others. */
  protected readonly voices: OthersVoices = { turn: "oppTurn", correct: "oppCorrect", wrong: "oppWrong" };

  constructor(protected readonly host: GameModeHost) {
    this.myUid = host.myUid;
  }

  /** Who may answer now. Nothing is everybody. */
  answerers(_room: GameRoomSnapshot): readonly number[] | undefined {
    return undefined;
  }

  isMine(room: GameRoomSnapshot): boolean {
    return this.answerers(room)?.includes(this.host.myUid) ?? true;
  }

  /** The learner was wrong, and others may still answer. */
  hasMissed({ isInterceptStage, interceptPlayer }: GameRoomSnapshot): boolean {
    return isInterceptStage && interceptPlayer !== this.myUid;
  }

  /** Once a round, when its question is there. */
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

  /** With every change of the room, before all else. */
  onRoomChanged(_room: GameRoomSnapshot, _previous: GameRoomSnapshot | undefined) {}

  /** Somebody else may take the answer over. */
  onInterceptStarted(room: GameRoomSnapshot) {
    this.host.startCountdown(room.interceptSec < 1 ? gameTimes.intercept : room.interceptSec);
  }

  /** Once a round, when it is known who was right. */
  onRoundSettled(room: GameRoomSnapshot) {
    const { sounds } = this.host;
    const result = judgedResult(room, this);
    if (!room.question || !result) return;
    const isMine = result.uid === this.myUid;
    if (result.isCorrect) sounds.announce(isMine ? "correct" : this.voices.correct, "toneCorrect");
    else {
      sounds.announce(!result.answered ? "timeout" : isMine ? "wrong" : this.voices.wrong, "toneWrong");
      // A teammate may be about to try the same question.
      if (isMine && room.question.correctIndexes.length > 0)
        this.host.showAnswerExplanation(room.question, { isTimedOut: !result.answered });
    }
  }

  /** Ends whatever it has started. */
  dispose() {}

  /** Shown over the question. */
  banner(_room: GameRoomSnapshot): ReactNode {
    return undefined;
  }

  /** Shown in place of the question. */
  stage(_room: GameRoomSnapshot): ReactNode {
    return undefined;
  }

  /** Lies over question or stage. */
  overlay(_room: GameRoomSnapshot): ReactNode {
    return undefined;
  }

  /** Beside a player's name. */
  badge(_player: GamePlayerState): ReactNode {
    return undefined;
  }

  /** Under the question, where the seconds are not those to answer. */
  timeHint(_secondsLeft: number): Text | undefined {
    return undefined;
  }

  /** Said on the question while it is nobody's turn. */
  waiting(_room: GameRoomSnapshot): Text | undefined {
    return undefined;
  }

  /** Nobody before the first question. */
  protected activePlayer({ players, activePlayer }: GameRoomSnapshot) {
    return players.find(({ uid }) => uid === activePlayer);
  }
}

/** Whose answer the phone speaks of: the learner's own, or that of whoever had the turn. Nothing before it is known. */
export function judgedResult(
  room: GameRoomSnapshot,
  mode: GameModeController,
): GamePlayerRoundResult | undefined {
  if (room.status !== "roundSettle") return undefined;
  const judged = mode.isMine(room) ? mode.myUid : mode.answerers(room)?.[0];
  return room.roundResult?.results.find(({ uid }) => uid === judged);
}
