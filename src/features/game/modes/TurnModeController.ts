import type { GameRoomSnapshot } from "../../../core/net/contract/GameRoomSnapshot";
import { GameModeController } from "./GameModeController";

/** The players answer in turn. The server names the next one. */
export class TurnModeController extends GameModeController {
  override answerers({ activePlayer }: GameRoomSnapshot) {
    return [activePlayer ?? 0];
  }
}
