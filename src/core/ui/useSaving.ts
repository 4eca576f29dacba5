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
    setBusy(false);
    if (outcome.ok) onSaved(outcome.value);
    else setError(outcome.error);
  };
  return { isBusy, error, save, clearError: () => setError(undefined) };
}
