import { TurnModeController } from "../TurnModeController";

/** A team answers in turns: the others are no rivals. */
export class RelayModeController extends TurnModeController {
  protected override readonly voices = {
    turn: "mateTurn",
    correct: "mateCorrect",
    wrong: "mateWrong",
  } as const;
}
