import type { GameRoomSnapshot } from "../../../core/net/contract/GameRoomSnapshot";
import { GameModeController } from "./GameModeController";

/** The champion and one challenger answer, the others watch. */
export class ArenaModeController extends GameModeController {
  override answerers({ activePlayer, spinner }: GameRoomSnapshot) {
    return [activePlayer ?? 0, spinner ?? 0];
  }
}
