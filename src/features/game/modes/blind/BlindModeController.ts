import type { GameRoomSnapshot } from "../../../../core/net/contract/GameRoomSnapshot";
import { deviceHaptics } from "../../../../platform/Haptics";
import { GameModeController } from "../GameModeController";

/** Before the question is seen, everybody bets on knowing it. Then all answer. */
export class BlindModeController extends GameModeController {
  /** What the learner has bet in this round; 0 for nothing yet. */
  bet = 0;

  override onRoomChanged(room: GameRoomSnapshot, previous: GameRoomSnapshot | undefined) {
    if (room.status !== "betting") return;
    if (previous?.status === "betting" && previous.currentRound === room.currentRound) return;
    this.bet = room.players.find(({ uid, betLocked }) => uid === this.myUid && betLocked)?.confidence ?? 0;
    deviceHaptics.lightImpact();
    this.host.startCountdown(Math.max(room.betCountdown, 1));
    this.host.refresh();
  }

  override onCountdownTick(secondsLeft: number) {
    if (this.host.state().snapshot?.status !== "betting") super.onCountdownTick(secondsLeft);
    else if (secondsLeft > 0) this.host.sounds.playSfx("countdownBeep");
  }

  /** Once a round. Where it could not be sent, they can bet again. */
  readonly placeBet = (level: number) => {
    if (this.bet || this.host.state().snapshot?.status !== "betting") return;
    deviceHaptics.lightImpact();
    this.host.sounds.playSfx("uiClick");
    if (this.host.act({ action: "place_bet", data: { level } })) this.bet = level;
    this.host.refresh();
  };
}
