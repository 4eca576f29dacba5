import type { GameRoomSnapshot } from "../../../../core/net/contract/GameRoomSnapshot";
import type { GamePlayerState } from "../../../../core/net/contract/game";
import { atom } from "../../../../core/state/atom";
import { deviceHaptics } from "../../../../platform/Haptics";
import { GameModeController } from "../GameModeController";
import { BlindBetStage, ConfidenceBadge } from "./BlindBetStage";
import { BlindRoundBanner } from "./BlindRoundBanner";

/** All players bet on knowing the question before they see it. Then all of them answer. */
export class BlindModeController extends GameModeController {
  override readonly state = atom(0);

  /** The learner's bet in this round, or 0 if there is none yet. */
  get bet() {
    return this.host.container.get(this.state);
  }

  override onRoomChanged(room: GameRoomSnapshot, previous: GameRoomSnapshot | undefined) {
    if (room.status !== "betting") return;
    if (previous?.status === "betting" && previous.currentRound === room.currentRound) return;
    const mine = room.players.find(({ uid, betLocked }) => uid === this.myUid && betLocked);
    this.host.container.set(this.state, mine?.confidence ?? 0);
    deviceHaptics.lightImpact();
    this.host.startCountdown(Math.max(room.betCountdown, 1));
  }

  override onCountdownTick(secondsLeft: number) {
    if (this.host.state().snapshot?.status !== "betting") super.onCountdownTick(secondsLeft);
    else if (secondsLeft > 0) this.host.sounds.playSfx("countdownBeep");
  }

  /** Places a bet, once per round. If it could not be sent, the learner can bet again. */
  readonly placeBet = (level: number) => {
    if (this.bet || this.host.state().snapshot?.status !== "betting") return;
    deviceHaptics.lightImpact();
    this.host.sounds.playSfx("uiClick");
    if (this.host.act({ action: "place_bet", data: { level } })) this.host.container.set(this.state, level);
  };

  override stage({ status }: GameRoomSnapshot) {
    if (status !== "betting") return undefined;
    return <BlindBetStage bet={this.bet} countdown={this.host.countdown} onBet={this.placeBet} />;
  }

  override banner(room: GameRoomSnapshot) {
    if (room.status !== "inRound" && room.status !== "roundSettle") return undefined;
    return <BlindRoundBanner room={room} myUid={this.myUid} />;
  }

  override badge({ confidence, betLocked }: GamePlayerState) {
    return betLocked && <ConfidenceBadge level={confidence} />;
  }
}
