import type { GameMode } from "../../../core/net/contract/gameModes";
import { ArenaModeController } from "../modes/arena/ArenaModeController";
import { BlindModeController } from "../modes/blind/BlindModeController";
import { GameModeController } from "../modes/GameModeController";
import { RelayModeController } from "../modes/relay/RelayModeController";
import { RouletteModeController } from "../modes/roulette/RouletteModeController";
import { SpeedModeController } from "../modes/speed/SpeedModeController";
import { TurnModeController } from "../modes/TurnModeController";

export const gameModeControllers: Readonly<Record<GameMode, typeof GameModeController>> = {
  roulette: RouletteModeController,
  survival: GameModeController,
  speed: SpeedModeController,
  relay: RelayModeController,
  blind: BlindModeController,
  arena: ArenaModeController,
  turn_duel: TurnModeController,
};
