import type { GameRoomSnapshot } from "../../../../core/net/contract/GameRoomSnapshot";
import { gameTimes } from "../../../../core/net/contract/gameTimes";
import { atom } from "../../../../core/state/atom";
import { deviceHaptics } from "../../../../platform/Haptics";
import { texts } from "../../texts";
import { GameModeController, judgedResult } from "../GameModeController";
import { SpeedBuzzButton } from "./SpeedBuzzButton";

interface SpeedState {
  readonly phase: "reading" | "buzzing" | "answering";
  /** The learner has buzzed in this round, and was wrong. */
  readonly hasFailed: boolean;
  /** The tap was sent, and the server has not responded yet. */
  readonly isBuzzing: boolean;
}

/** Timeout for the server's response. After it, the learner can buzz again. */
const buzzMs = 1500;

/** All players read the question. Then the first to buzz answers. */
export class SpeedModeController extends GameModeController {
  override readonly state = atom<SpeedState>({ phase: "reading", hasFailed: false, isBuzzing: false });
  private cancelBuzzTimeout = () => {};

  get current() {
    return this.host.container.get(this.state);
  }

  private change(change: Partial<SpeedState>) {
    this.host.container.set(this.state, { ...this.current, ...change });
  }

  override answerers({ activePlayer }: GameRoomSnapshot) {
    return activePlayer ? [activePlayer] : [];
  }

  override hasMissed() {
    return this.current.hasFailed;
  }

  override onRoundStarted(room: GameRoomSnapshot) {
    this.change({ hasFailed: false });
    this.endBuzz();
    if (room.activePlayer) this.letAnswer(room);
    else if (room.buzzLockSec > 0) {
      this.change({ phase: "reading" });
      this.host.startCountdown(room.buzzLockSec);
    } else this.openBuzzer();
  }

  override onCountdownTick(secondsLeft: number) {
    const { phase } = this.current;
    if (phase === "answering") super.onCountdownTick(secondsLeft);
    else if (phase === "reading" && secondsLeft > 0) this.host.sounds.playSfx("countdownBeep");
    else if (phase === "reading") {
      this.openBuzzer();
      deviceHaptics.heavyImpact();
      this.host.sounds.announce("buzzUnlock", "buzzerReady");
    }
  }

  readonly buzz = () => {
    const { phase, hasFailed, isBuzzing } = this.current;
    if (isBuzzing || hasFailed || phase !== "buzzing") return;
    deviceHaptics.heavyImpact();
    this.host.sounds.playSfx("buzzerHit");
    this.change({ isBuzzing: this.host.act({ action: "buzz_in", data: {} }) });
    this.cancelBuzzTimeout = this.host.after(buzzMs, () => this.change({ isBuzzing: false }));
  };

  override onRoomChanged(room: GameRoomSnapshot, previous: GameRoomSnapshot | undefined) {
    if (room.status !== "inRound" || previous?.status !== "inRound") return;
    if (room.currentRound !== previous.currentRound) return;
    const [holder, previousHolder] = [room.activePlayer || 0, previous.activePlayer || 0];
    if (holder === previousHolder) return;
    if (holder) {
      this.letAnswer(room);
      if (holder === this.myUid) deviceHaptics.heavyImpact();
      if (holder === this.myUid) this.host.sounds.announce("buzzSuccess", "buzzerHit");
      else this.host.sounds.announce("buzzOther");
    } else this.reopen(room, previousHolder);
  }

  /** Called when the player who buzzed was wrong. */
  private reopen(room: GameRoomSnapshot, failedUid: number) {
    const { sounds, state } = this.host;
    if (!room.allFailed) this.openBuzzer();
    if (failedUid === this.myUid) {
      this.change({ hasFailed: true });
      deviceHaptics.lightImpact();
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
    // The learner's mistake was announced when the buzzer opened again. Only the explanation is missing.
    const mine = roundResult?.results.find(({ uid }) => uid === this.myUid);
    if (question && mine && mine !== judged && !mine.isCorrect)
      this.host.showAnswerExplanation(question, { isTimedOut: !mine.answered });
  }

  private letAnswer(room: GameRoomSnapshot) {
    this.change({ phase: "answering" });
    this.endBuzz();
    this.host.startCountdown(room.countdown);
  }

  private openBuzzer() {
    this.change({ phase: "buzzing" });
    this.endBuzz();
    this.host.startCountdown(gameTimes.buzz);
  }

  private endBuzz() {
    this.cancelBuzzTimeout();
    this.change({ isBuzzing: false });
  }

  override overlay({ status }: GameRoomSnapshot) {
    const { phase, hasFailed, isBuzzing } = this.current;
    if (status !== "inRound" || phase !== "buzzing" || hasFailed) return undefined;
    return <SpeedBuzzButton countdown={this.host.countdown} isBuzzing={isBuzzing} onBuzz={this.buzz} />;
  }

  override timeHint(secondsLeft: number) {
    const { phase } = this.current;
    if (phase === "answering") return undefined;
    return (phase === "reading" ? texts.readFirst : texts.buzzSeconds)(secondsLeft);
  }

  override waitingHint({ status }: GameRoomSnapshot) {
    const { phase, hasFailed } = this.current;
    if (status !== "inRound") return texts.nobodyScored;
    if (phase === "reading") return texts.readQuestion;
    return hasFailed ? texts.triedAlready : texts.whoIsFirst;
  }
}
