import type { Outcome } from "../db/engine/changeCollection";
import type { Text } from "../text/Text";
import { AppToast } from "./AppToast";

/** Says that a write is done, or what went wrong. True when it is done. */
export function tellOutcome(outcome: Outcome<unknown>, done: Text): boolean {
  if (outcome.ok) AppToast.showSuccess(done);
  else AppToast.error(outcome.error);
  return outcome.ok;
}
