import { type MouseEvent, useLayoutEffect, useRef } from "react";

const doubleTapMs = 300;

/**
 * Lets a double tap count once. Its second half was meant for what stood there before, and would rate a card that
 * nobody has seen, or turn one back. `shown` names what is on screen.
 */
export function useDoubleTapGuard(shown: string) {
  const changedAt = useRef(0);
  const lastKey = useRef("");
  // biome-ignore lint/correctness/useExhaustiveDependencies: each change of what is shown sets the time
  useLayoutEffect(() => {
    changedAt.current = performance.now();
  }, [shown]);
  const hasJustChanged = ({ timeStamp }: Pick<Event, "timeStamp">) =>
    timeStamp - changedAt.current < doubleTapMs;
  return {
    /** For `onClickCapture`. */
    stopSecondTap(event: MouseEvent) {
      // Not every device counts the taps of a finger.
      const isSecond = event.detail > 1 || (event.nativeEvent as PointerEvent).pointerType === "touch";
      if (isSecond && hasJustChanged(event)) event.stopPropagation();
    },
    /** To be asked once for each press. */
    isSecondPress(event: KeyboardEvent): boolean {
      const isSame = lastKey.current === event.key;
      lastKey.current = event.key;
      return isSame && hasJustChanged(event);
    },
  };
}
