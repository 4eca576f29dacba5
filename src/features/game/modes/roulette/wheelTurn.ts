import { gameTimes } from "../../../../core/net/contract/gameTimes";

/** Every other field is the learner's, beginning with the first. */
export const wheelFields = 8;
export const spinMs = gameTimes.spin * 1000;

/** Two fields further with each round. */
export const landingField = (round: number, isMine: boolean) =>
  ((2 * round) % wheelFields) + (isMine ? 0 : 1);

const wholeTurns = 4;

/** How far the wheel turns, in turns, until the middle of a field is under the pointer. */
export function turnsTo(field: number): number {
  const back = (field + 0.5) / wheelFields;
  return wholeTurns + ((1 - back) % 1);
}
