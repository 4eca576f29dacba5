import type { GameRoomSnapshot } from "../../../../core/net/contract/GameRoomSnapshot";
import { gameTimes } from "../../../../core/net/contract/gameTimes";
import { atom } from "../../../../core/state/atom";
import { deviceHaptics } from "../../../../platform/Haptics";
import { wantsStillness } from "../../../../platform/wantsStillness";
import { countDown } from "../../match/countDown";
import { GameModeController } from "../GameModeController";
import { RouletteStage } from "./RouletteStage";
import { landingField, spinMs } from "./wheelTurn";

/** The wheel of a round, until it has stopped. */
export interface Wheel {
  readonly round: number;
  /** Where it will stop. */
  readonly landing: number;
  /** The learner turns it. */
  readonly isMySpin: boolean;
  /** Until it turns by itself. */
  readonly secondsLeft: number;
  readonly isSpinning: boolean;
}

/** Whoever may turn it gets longer to do so; the other phone follows by itself. */
const patience = { mine: gameTimes.wheel, theirs: 2 };

/** For a wheel that stands where it lands, and only has to be read. */
const stillMs = 1000;

/** A wheel says who answers. Whoever does not know leaves the question to the other. */
export class RouletteModeController extends GameModeController {
  override readonly state = atom<Wheel | undefined>(undefined);
  private stopWaiting = () => {};
  /** The other phone's wheel has stopped earlier, and the answer was there before this one did. */
  private heldBack: GameRoomSnapshot | undefined;

  get wheel() {
    return this.host.container.get(this.state);
  }

  private turn(wheel: Wheel | undefined) {
    this.host.container.set(this.state, wheel);
  }

  override answerers({ interceptPlayer, roundResult, activePlayer }: GameRoomSnapshot) {
    // The wheel tells, and nothing else before it.
    if (this.wheel) return [];
    return [interceptPlayer || roundResult?.interceptPlayer || activePlayer || 0];
  }

  override onRoundStarted(room: GameRoomSnapshot) {
    this.removeWheel();
    // Whoever comes back in the middle of a round finds it stopped.
    if (room.players.length === 0 || room.countdown < this.host.answerSeconds) {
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
      seconds: patience[isMySpin ? "mine" : "theirs"],
      clock: this.host.clock,
      onSecond: (secondsLeft) => {
        this.turn({ ...wheel, secondsLeft });
        if (secondsLeft === 0) this.spin();
      },
    });
  }

  /** By the learner's finger, or when they have waited for too long. The clock ends it: a page out of sight draws nothing. */
  readonly spin = () => {
    const { wheel } = this;
    if (!wheel || wheel.isSpinning) return;
    this.stopWaiting();
    this.turn({ ...wheel, isSpinning: true });
    const isStill = wantsStillness();
    if (!isStill) this.host.sounds.playSfx("wheelSpin");
    this.stopWaiting = this.host.after(isStill ? stillMs : spinMs, () => this.stop());
  };

  private stop() {
    const { snapshot: room } = this.host.state();
    const result = this.heldBack;
    this.removeWheel();
    if (!room) return;
    this.host.sounds.playSfx("wheelLand");
    this.host.tell({ action: "wheel_done", data: {} });
    if (result) super.onRoundSettled(result);
    else super.onRoundStarted(room);
  }

  override onInterceptStarted(room: GameRoomSnapshot) {
    // Their time runs already.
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
    if (this.wheel) this.heldBack = room;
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
    this.turn(undefined);
    this.heldBack = undefined;
  }
}
