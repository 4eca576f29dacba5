import type { GameRoomSnapshot } from "../../../../core/net/contract/GameRoomSnapshot";
import { TurnModeController } from "../TurnModeController";
import { RelayStatusBanner } from "./RelayStatusBanner";

/** A team answers in turn. The announcements speak of teammates instead of opponents. */
export class RelayModeController extends TurnModeController {
  protected override readonly voices = {
    turn: "mateTurn",
    correct: "mateCorrect",
    wrong: "mateWrong",
  } as const;

  override banner(room: GameRoomSnapshot) {
    const runner = this.activePlayer(room);
    return runner && <RelayStatusBanner runner={runner} isMe={runner.uid === this.myUid} />;
  }
}
