import { useCallback, useEffect, useRef, useState } from "react";

export interface Kept<Value> {
  readonly value?: Value;
  /** Why the last load failed. The value before it stays. */
  readonly error?: unknown;
  readonly isLoading: boolean;
  reload(): Promise<void>;
  /** For what the learner does with it, until the server has the next word. */
  change(edit: (value: Value) => Value): void;
}

/**
 * What comes from the server for one page. It is fetched when the page comes into view and when `load` changes; the
 * newest request wins, and a failed one takes nothing away.
 */
export function useKept<Value>(load: (signal: AbortSignal) => Promise<Value>): Kept<Value> {
  const [state, setState] = useState<Omit<Kept<Value>, "reload" | "change">>({ isLoading: true });
  const running = useRef<AbortController>(undefined);

  const reload = useCallback(async () => {
    running.current?.abort();
    const own = new AbortController();
    running.current = own;
    setState(({ value, error }) => ({ value, error, isLoading: true }));
    const next = await load(own.signal).then(
      (value) => ({ value }),
      (error: unknown) => ({ error }),
    );
    if (!own.signal.aborted) setState(({ value }) => ({ value, ...next, isLoading: false }));
  }, [load]);

  useEffect(() => {
    reload();
    return () => running.current?.abort();
  }, [reload]);

  const change = useCallback(
    (edit: (value: Value) => Value) =>
      setState((before) => (before.value === undefined ? before : { ...before, value: edit(before.value) })),
    [],
  );
  return { ...state, reload, change };
}
