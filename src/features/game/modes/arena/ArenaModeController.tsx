import type { GameRoomSnapshot } from "../../../../core/net/contract/GameRoomSnapshot";
import { GameModeController } from "../GameModeController";
import { ArenaStatusBanner } from "./ArenaStatusBanner";

/** The champion and one challenger answer, the others watch. */
export class ArenaModeController extends GameModeController {
  override answerers({ activePlayer, spinner }: GameRoomSnapshot) {
    return [activePlayer ?? 0, spinner ?? 0];
  }

  override banner(room: GameRoomSnapshot) {
    const champion = this.activePlayer(room);
    return champion && <ArenaStatusBanner champion={champion} isMe={champion.uid === this.myUid} />;
  }
}
