import { useCallback, useLayoutEffect, useRef } from "react";

/**
 * Early input arrives at most this long after the card's first frame. Later input always counts, even if the
 * times of a browser's events differ from `performance.now()`: no swipe may be lost.
 */
const maxDelayMs = 200;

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
      timeStamp < firstFrameAt.current && performance.now() < firstFrameAt.current + maxDelayMs,
    [],
  );
}
