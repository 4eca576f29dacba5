import type { GameRoomSnapshot } from "../../../core/net/contract/GameRoomSnapshot";
import type { GamePlayerRoundResult, GameRoundQuestion } from "../../../core/net/contract/game";
import type { Clock } from "../../../platform/Clock";
import { deviceHaptics } from "../../../platform/Haptics";
import type { GameSessionState } from "../match/GameSessionState";
import type { GameVoiceEvent } from "../sound/announcements";
import type { GameSounds } from "../sound/gameSounds";

/** What the battle does for the rules of its mode. */
export interface GameModeHost {
  readonly myUid: number;
  readonly sounds: GameSounds;
  readonly clock: Clock;
  /** For a whole round. */
  readonly answerSeconds: number;
  readonly state: () => GameSessionState;
  /** The time to answer, from now on. */
  startCountdown(seconds: number): void;
  /** Ends with the game, or when what comes back is called. */
  after(ms: number, action: () => void): () => void;
  /** What the mode shows has changed. */
  refresh(): void;
  showAnswerExplanation(question: GameRoundQuestion, how: { isTimedOut: boolean }): void;
  /** What the learner does. They hear where it could not go out, and can do it again. */
  act(
    message: { action: "place_bet"; data: { level: number } } | { action: "buzz_in"; data: object },
  ): boolean;
  /** What the phone says by itself. */
  tell(message: { action: "wheel_done"; data: { round_index: number } }): void;
}

type OthersVoices = Readonly<Record<"turn" | "correct" | "wrong", GameVoiceEvent>>;

const usualAnswerSeconds = 15;
const lastSeconds = 3;

/** The rules of a round where everybody answers. Other modes say what is different with them. */
export class GameModeController {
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
    this.host.startCountdown(room.countdown < 1 ? usualAnswerSeconds : room.countdown);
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
    this.host.startCountdown(room.interceptSec < 1 ? 5 : room.interceptSec);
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
