import type { GameRoomSnapshot } from "../../../core/net/contract/GameRoomSnapshot";
import { GameModeController } from "./GameModeController";

/** One after the other: the server names whose turn it is. */
export class TurnModeController extends GameModeController {
  override answerers({ activePlayer }: GameRoomSnapshot) {
    return [activePlayer ?? 0];
  }
}
