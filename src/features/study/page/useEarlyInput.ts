import { useCallback, useLayoutEffect, useRef } from "react";

/**
 * No input waits longer than this. An older time stamp is from a browser whose events have another clock than
 * `performance.now()`, and counts: no swipe may be lost.
 */
const maxWaitMs = 10_000;

/**
 * Returns a check whether an event is from before the card's first frame. On a slow phone, input waits while the
 * card is being rendered, but was meant for the previous one.
 */
export function useEarlyInput(showing: string | undefined) {
  const firstFrameAt = useRef(Number.POSITIVE_INFINITY);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each card has its own first frame
  useLayoutEffect(() => {
    firstFrameAt.current = Number.POSITIVE_INFINITY;
    const frame = requestAnimationFrame(() => {
      firstFrameAt.current = performance.now();
    });
    return () => cancelAnimationFrame(frame);
  }, [showing]);
  return useCallback(
    ({ timeStamp }: Pick<Event, "timeStamp">) =>
      timeStamp < firstFrameAt.current && timeStamp > performance.now() - maxWaitMs,
    [],
  );
}
