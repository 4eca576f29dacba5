import type { GameRoomSnapshot } from "../../../core/net/contract/GameRoomSnapshot";
import type { GameRoundQuestion } from "../../../core/net/contract/game";
import type { GameSessionState } from "../match/GameSessionState";
import type { GameSounds } from "../sounds";

/** What the battle does for the rules of its mode. */
export interface GameModeHost {
  readonly myUid: number;
  readonly sounds: GameSounds;
  readonly state: () => GameSessionState;
  /** The time to answer, from now on. */
  startCountdown(seconds: number): void;
  showAnswerExplanation(question: GameRoundQuestion, how: { isTimedOut: boolean }): void;
  /** Says it to the server; the learner hears where that fails. */
  send: (
    message:
      | { action: "wheel_done"; data: { round_index: number } }
      | { action: "place_bet"; data: { level: number } }
      | { action: "buzz_in"; data: object },
  ) => boolean;
}

const usualAnswerSeconds = 15;
const lastSeconds = 3;

/** The rules of a round where everybody answers. Other modes say what is different with them. */
export class GameModeController {
  constructor(protected readonly host: GameModeHost) {}

  /** Who may answer now. 0 is nobody, and nothing is everybody. */
  answerer(_room: GameRoomSnapshot): number | undefined {
    return undefined;
  }

  isMine(room: GameRoomSnapshot): boolean {
    const answerer = this.answerer(room);
    return answerer === undefined || answerer === this.host.myUid;
  }

  /** Once a round, when its question is there. */
  onRoundStarted(room: GameRoomSnapshot) {
    this.host.startCountdown(room.countdown < 1 ? usualAnswerSeconds : room.countdown);
    this.host.sounds.announce(this.isMine(room) ? "yourTurn" : "oppTurn");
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
    const { question, roundResult } = room;
    if (!question || question.correctIndexes.length === 0) return;
    const { sounds, myUid } = this.host;
    const answerer = this.isMine(room) ? myUid : this.answerer(room);
    const result = roundResult?.results.find(({ uid }) => uid === answerer);
    if (!result) return;
    const isMine = answerer === myUid;
    if (result.isCorrect) sounds.announce(isMine ? "correct" : "oppCorrect", "toneCorrect");
    else {
      sounds.announce(!result.answered ? "timeout" : isMine ? "wrong" : "oppWrong", "toneWrong");
      if (isMine) this.host.showAnswerExplanation(question, { isTimedOut: !result.answered });
    }
  }

  /** Ends whatever it has started. */
  dispose() {}
}
