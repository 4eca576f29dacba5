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
    return letMessagesIn().then(() => {
      last = performance.now();
      signal.throwIfAborted();
      onPause?.();
    });
  };
}

/** A timer would do it too, but takes several milliseconds when one follows the other. */
function letMessagesIn(): Promise<void> {
  const { port1, port2 } = new MessageChannel();
  return new Promise((resolve) => {
    port1.onmessage = () => {
      port1.close();
      resolve();
    };
    port2.postMessage(undefined);
  });
}
