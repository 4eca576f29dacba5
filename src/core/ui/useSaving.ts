import { useState } from "react";
import type { Outcome } from "../db/engine/changeCollection";
import type { Text } from "../text/Text";

interface Saving {
  readonly isBusy: boolean;
  /** Why the last attempt failed. */
  readonly error?: Text;
  save(): Promise<void>;
  /** Call it when the learner has changed something. */
  clearError(): void;
}

/** For a form or dialog that closes once its content is saved. If that fails, it stays open and shows why. */
export function useSaving<Value>(
  store: () => Promise<Outcome<Value>>,
  onSaved: (value: Value) => void,
): Saving {
  const [isBusy, setBusy] = useState(false);
  const [error, setError] = useState<Text>();
  const save = async () => {
    setBusy(true);
    const outcome = await store();
    // Stays busy while it closes, or another tap would save it again.
    if (outcome.ok) return onSaved(outcome.value);
    setBusy(false);
    setError(outcome.error);
  };
  return { isBusy, error, save, clearError: () => setError(undefined) };
}
