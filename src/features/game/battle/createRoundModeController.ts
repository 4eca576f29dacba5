import { ArenaModeController } from "../modes/ArenaModeController";
import { BlindModeController } from "../modes/blind/BlindModeController";
import { GameModeController, type GameModeHost } from "../modes/GameModeController";
import { RelayModeController } from "../modes/relay/RelayModeController";
import { RouletteModeController } from "../modes/roulette/RouletteModeController";
import { SpeedModeController } from "../modes/speed/SpeedModeController";
import { TurnModeController } from "../modes/TurnModeController";

/** Modes without an entry let everybody answer. */
const controllers: Readonly<Record<string, typeof GameModeController>> = {
  roulette: RouletteModeController,
  speed: SpeedModeController,
  blind: BlindModeController,
  turn_duel: TurnModeController,
  relay: RelayModeController,
  arena: ArenaModeController,
};

export function createRoundModeController(mode: string, host: GameModeHost): GameModeController {
  return new (controllers[mode] ?? GameModeController)(host);
}
