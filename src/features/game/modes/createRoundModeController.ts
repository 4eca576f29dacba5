import { ArenaModeController } from "./ArenaModeController";
import { GameModeController, type GameModeHost } from "./GameModeController";
import { TurnModeController } from "./TurnModeController";

/** Modes without an entry let everybody answer. */
const controllers: Readonly<Record<string, typeof GameModeController>> = {
  turn_duel: TurnModeController,
  relay: TurnModeController,
  arena: ArenaModeController,
};

export function createRoundModeController(mode: string, host: GameModeHost): GameModeController {
  return new (controllers[mode] ?? GameModeController)(host);
}
