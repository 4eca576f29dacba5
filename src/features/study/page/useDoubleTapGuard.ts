import { type MouseEvent, useLayoutEffect, useRef } from "react";

const doubleTapMs = 300;

/**
 * For `onClickCapture`: lets a double tap count once. Its second half was meant for what stood there before, and would
 * rate a card that nobody has seen, or turn one back. `shown` names what is on screen.
 */
export function useDoubleTapGuard(shown: string) {
  const changedAt = useRef(0);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each change of what is shown sets the time
  useLayoutEffect(() => {
    changedAt.current = performance.now();
  }, [shown]);
  return (event: MouseEvent) => {
    // Not every device counts the taps of a finger.
    const isSecond = event.detail > 1 || (event.nativeEvent as PointerEvent).pointerType === "touch";
    if (isSecond && event.timeStamp - changedAt.current < doubleTapMs) event.stopPropagation();
  };
}
