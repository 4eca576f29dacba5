import type { GameRoomSnapshot } from "../../../../core/net/contract/GameRoomSnapshot";
import { gameTimes } from "../../../../core/net/contract/gameTimes";
import { atom } from "../../../../core/state/atom";
import { deviceHaptics } from "../../../../platform/Haptics";
import { prefersReducedMotion } from "../../../../platform/prefersReducedMotion";
import { countDown } from "../../match/countDown";
import { GameModeController } from "../GameModeController";
import { RouletteStage } from "./RouletteStage";
import { landingField, spinMs } from "./wheelTurn";

/** The wheel of a round, until it has stopped. */
export interface Wheel {
  readonly round: number;
  /** The field at which it will stop. */
  readonly landing: number;
  /** Whether the learner may spin it. */
  readonly isMySpin: boolean;
  /** Until it spins by itself. */
  readonly secondsLeft: number;
  readonly isSpinning: boolean;
}

/** Seconds until the wheel spins by itself. The player who may spin it gets longer. */
const spinAfterSeconds = { mine: gameTimes.wheel, theirs: 2 };

/** With reduced motion, the wheel does not spin: it shows the result for this long. */
const stillMs = 1000;

/** A wheel decides who answers. After a mistake, the other player may answer. */
export class RouletteModeController extends GameModeController {
  override readonly state = atom<Wheel | undefined>(undefined);
  private stopWaiting = () => {};
  /** A result that arrived while the wheel was still spinning here: the other phone's had stopped earlier. */
  private delayedResult: GameRoomSnapshot | undefined;

  get wheel() {
    return this.host.container.get(this.state);
  }

  private setWheel(wheel: Wheel | undefined) {
    this.host.container.set(this.state, wheel);
  }

  override answerers({ interceptPlayer, roundResult, activePlayer }: GameRoomSnapshot) {
    // Hides who answers until the wheel has stopped.
    if (this.wheel) return [];
    return [interceptPlayer || roundResult?.interceptPlayer || activePlayer || 0];
  }

  /** After a reconnection during the round, the wheel has already stopped. */
  private isStopped(room: GameRoomSnapshot) {
    return room.players.length === 0 || room.countdown < this.host.answerSeconds;
  }

  override onRoomChanged(room: GameRoomSnapshot) {
    // The message may have been lost with the connection. Without it, the server ignores the answer.
    if (room.status === "inRound" && !this.wheel && this.isStopped(room))
      this.host.sendAction({ action: "wheel_done", data: {} });
  }

  override onRoundStarted(room: GameRoomSnapshot) {
    this.removeWheel();
    if (this.isStopped(room)) {
      super.onRoundStarted(room);
      return;
    }
    const isMySpin = room.spinner ? room.spinner === this.myUid : room.currentRound % 2 === 1;
    const wheel = {
      round: room.currentRound,
      landing: landingField(room.currentRound, room.activePlayer === this.myUid),
      isMySpin,
      isSpinning: false,
    };
    if (isMySpin) deviceHaptics.lightImpact();
    this.host.sounds.announce(isMySpin ? "yourRound" : "oppRound");
    this.stopWaiting = countDown({
      seconds: spinAfterSeconds[isMySpin ? "mine" : "theirs"],
      clock: this.host.clock,
      onSecond: (secondsLeft) => {
        this.setWheel({ ...wheel, secondsLeft });
        if (secondsLeft === 0) this.spin();
      },
    });
  }

  /** Called by a tap, or when the time is up. A timer ends the spin: hidden pages run no animations. */
  readonly spin = () => {
    const { wheel } = this;
    if (!wheel || wheel.isSpinning) return;
    this.stopWaiting();
    this.setWheel({ ...wheel, isSpinning: true });
    const isStill = prefersReducedMotion();
    if (!isStill) this.host.sounds.playSfx("wheelSpin");
    this.stopWaiting = this.host.after(isStill ? stillMs : spinMs, () => this.stop());
  };

  private stop() {
    const { snapshot: room } = this.host.state();
    const result = this.delayedResult;
    this.removeWheel();
    if (!room) return;
    this.host.sounds.playSfx("wheelLand");
    this.host.sendAction({ action: "wheel_done", data: {} });
    if (result) super.onRoundSettled(result);
    else super.onRoundStarted(room);
  }

  override onInterceptStarted(room: GameRoomSnapshot) {
    // The time to answer is already running.
    this.removeWheel();
    super.onInterceptStarted(room);
    const isMine = room.interceptPlayer === this.myUid;
    const hasFailed = room.activePlayer === this.myUid;
    if (isMine) deviceHaptics.heavyImpact();
    else deviceHaptics.lightImpact();
    const failure = room.interceptReason === "timeout" ? "timeout" : hasFailed ? "wrong" : "oppWrong";
    this.host.sounds.announce([failure, isMine ? "yourTurn" : "oppTurn"], "toneWrong");
  }

  override onRoundSettled(room: GameRoomSnapshot) {
    if (this.wheel) this.delayedResult = room;
    else super.onRoundSettled(room);
  }

  override stage() {
    return this.wheel && <RouletteStage wheel={this.wheel} onSpin={this.spin} />;
  }

  override dispose() {
    this.removeWheel();
  }

  private removeWheel() {
    this.stopWaiting();
    this.setWheel(undefined);
    this.delayedResult = undefined;
  }
}
