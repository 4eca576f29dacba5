import type { GameRoomSnapshot } from "../../../../core/net/contract/GameRoomSnapshot";
import { deviceHaptics } from "../../../../platform/Haptics";
import { GameModeController, judgedResult } from "../GameModeController";

/** First everybody reads; then whoever buzzes first answers. */
type SpeedPhase = "reading" | "buzzing" | "answering";

const buzzSeconds = 5;
/** Until the server says who was first; after that the learner may press again. */
const buzzMs = 1500;

export class SpeedModeController extends GameModeController {
  phase: SpeedPhase = "reading";
  /** The learner has buzzed in this round and did not know it. */
  hasFailed = false;
  /** Their tap is on its way. */
  isBuzzing = false;
  private forgetBuzz = () => {};

  override answerers({ activePlayer }: GameRoomSnapshot) {
    return activePlayer ? [activePlayer] : [];
  }

  override hasMissed() {
    return this.hasFailed;
  }

  override onRoundStarted(room: GameRoomSnapshot) {
    this.hasFailed = false;
    this.endBuzz();
    if (room.activePlayer) this.letAnswer(room);
    else if (room.buzzLockSec > 0) {
      this.phase = "reading";
      this.host.startCountdown(room.buzzLockSec);
    } else this.openBuzzer();
    this.host.refresh();
  }

  override onCountdownTick(secondsLeft: number) {
    if (this.phase === "answering") super.onCountdownTick(secondsLeft);
    else if (this.phase === "reading" && secondsLeft > 0) this.host.sounds.playSfx("countdownBeep");
    else if (this.phase === "reading") {
      this.openBuzzer();
      deviceHaptics.heavyImpact();
      this.host.sounds.announce("buzzUnlock", "buzzerReady");
      this.host.refresh();
    }
  }

  readonly buzz = () => {
    if (this.isBuzzing || this.hasFailed || this.phase !== "buzzing") return;
    deviceHaptics.heavyImpact();
    this.host.sounds.playSfx("buzzerHit");
    this.isBuzzing = this.host.act({ action: "buzz_in", data: {} });
    this.forgetBuzz = this.host.after(buzzMs, () => {
      this.isBuzzing = false;
      this.host.refresh();
    });
    this.host.refresh();
  };

  override onRoomChanged(room: GameRoomSnapshot, previous: GameRoomSnapshot | undefined) {
    if (room.status !== "inRound" || previous?.status !== "inRound") return;
    if (room.currentRound !== previous.currentRound) return;
    const [holder, before] = [room.activePlayer || 0, previous.activePlayer || 0];
    if (holder === before) return;
    if (holder) {
      this.letAnswer(room);
      if (holder === this.myUid) deviceHaptics.heavyImpact();
      if (holder === this.myUid) this.host.sounds.announce("buzzSuccess", "buzzerHit");
      else this.host.sounds.announce("buzzOther");
    } else this.reopen(room, before);
  }

  /** Whoever was first did not know it. */
  private reopen(room: GameRoomSnapshot, failed: number) {
    const { sounds, state } = this.host;
    if (!room.allFailed) this.openBuzzer();
    if (failed === this.myUid) {
      this.hasFailed = true;
      sounds.announce(state().selectedIndexes.length === 0 ? "timeout" : "wrong", "toneWrong");
    } else if (room.allFailed) sounds.announce("questionVoid", "toneWrong");
    else sounds.announce("buzzReopened", "buzzReopen");
  }

  override onRoundSettled(room: GameRoomSnapshot) {
    this.endBuzz();
    const { roundResult, question } = room;
    const judged = judgedResult(room, this);
    if (judged) super.onRoundSettled(room);
    else if (roundResult?.voidReason === "no_buzz") this.host.sounds.announce("timeout", "toneWrong");
    // They have heard it already when the others got their chance.
    const mine = roundResult?.results.find(({ uid }) => uid === this.myUid);
    if (question && mine && mine !== judged && !mine.isCorrect)
      this.host.showAnswerExplanation(question, { isTimedOut: !mine.answered });
  }

  private letAnswer(room: GameRoomSnapshot) {
    this.phase = "answering";
    this.endBuzz();
    this.host.startCountdown(room.countdown);
  }

  private openBuzzer() {
    this.phase = "buzzing";
    this.endBuzz();
    this.host.startCountdown(buzzSeconds);
  }

  private endBuzz() {
    this.forgetBuzz();
    this.isBuzzing = false;
  }
}
