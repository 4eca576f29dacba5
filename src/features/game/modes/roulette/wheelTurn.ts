import { gameTimes } from "../../../../core/net/contract/gameTimes";

/** The fields alternate between the players. The first one is the learner's. */
export const wheelFields = 8;
export const spinMs = gameTimes.spin * 1000;

/** The field at which the wheel stops. It moves on by two fields each round. */
export const landingField = (round: number, isMine: boolean) =>
  ((2 * round) % wheelFields) + (isMine ? 0 : 1);

const wholeTurns = 4;

/** The number of turns after which the middle of a field is under the pointer. */
export function turnsTo(field: number): number {
  const back = (field + 0.5) / wheelFields;
  return wholeTurns + ((1 - back) % 1);
}
