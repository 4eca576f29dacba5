interface PauseOptions {
  /** A moment to pass on how far things are. */
  onPause?: () => void;
  /** The longest that a message waits. */
  everyMs?: number;
}

/** Long steps call the pause often. Now and then it lets messages in, the learner's "cancel" among them. */
export function pauses(
  signal: AbortSignal,
  { onPause, everyMs = 100 }: PauseOptions = {},
): () => Promise<void> | undefined {
  let last = performance.now();
  return () => {
    if (performance.now() - last < everyMs) return undefined;
    return new Promise<void>((resolve) => setTimeout(resolve)).then(() => {
      last = performance.now();
      signal.throwIfAborted();
      onPause?.();
    });
  };
}
