/**
 * Long steps call the pause often. Now and then it lets messages in, the learner's "cancel" among them, and passes on
 * how far things are.
 */
export function pauses(signal: AbortSignal, onPause?: () => void): () => Promise<void> | undefined {
  let last = performance.now();
  return () => {
    if (performance.now() - last < 100) return undefined;
    return new Promise<void>((resolve) => setTimeout(resolve)).then(() => {
      last = performance.now();
      signal.throwIfAborted();
      onPause?.();
    });
  };
}
