import type { Outcome } from "../db/engine/changeCollection";
import type { Text } from "../text/Text";
import { AppToast } from "./AppToast";

/** Shows that a write has succeeded, or why it failed. Returns whether it succeeded. */
export function showOutcome(outcome: Outcome<unknown>, done: Text): boolean {
  if (outcome.ok) AppToast.showSuccess(done);
  else AppToast.error(outcome.error);
  return outcome.ok;
}
