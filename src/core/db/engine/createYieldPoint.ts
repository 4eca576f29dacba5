interface PauseOptions {
  /** Called at each pause, to report progress. */
  onPause?: () => void;
  /** How long messages wait at most. */
  everyMs?: number;
}

/**
 * Lets a long job receive messages, such as the learner's "cancel". The job calls the returned function
 * often; it pauses only every `everyMs`.
 */
export function createYieldPoint(
  signal: AbortSignal,
  { onPause, everyMs = 100 }: PauseOptions = {},
): () => Promise<void> | undefined {
  let last = performance.now();
  return () => {
    if (performance.now() - last < everyMs) return undefined;
    return yieldToEventLoop().then(() => {
      last = performance.now();
      signal.throwIfAborted();
      onPause?.();
    });
  };
}

/** Faster than a timer: nested timers are delayed by several milliseconds. */
function yieldToEventLoop(): Promise<void> {
  const { port1, port2 } = new MessageChannel();
  return new Promise((resolve) => {
    port1.onmessage = () => {
      port1.close();
      resolve();
    };
    port2.postMessage(undefined);
  });
}
