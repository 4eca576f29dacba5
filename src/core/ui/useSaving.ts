import { useState } from "react";
import type { Outcome } from "../db/engine/changeCollection";
import type { Text } from "../text/Text";

interface Saving {
  readonly isBusy: boolean;
  /** Why the last attempt failed. */
  readonly error?: Text;
  save(): Promise<void>;
  /** The learner has changed something since. */
  forgetError(): void;
}

/** For a form or dialog that closes once its content is stored, and stays open with the reason when that fails. */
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
  return { isBusy, error, save, forgetError: () => setError(undefined) };
}
