import { type TouchEvent, useRef } from "react";

/** In pixels, and in pixels per second. A shorter or slower movement is a tap or scrolls. */
const minDistance = 30;
const minSpeed = 300;

/** Whether the finger is on a row of chips or a wide table, which scrolls itself. */
function scrollsSideways(element: Element | null, within: Element): boolean {
  if (!element || element === within) return false;
  const isWide = element.scrollWidth > element.clientWidth;
  if (isWide && /auto|scroll/.test(getComputedStyle(element).overflowX)) return true;
  return scrollsSideways(element.parentElement, within);
}

/** In a focused text field, the finger moves the cursor. */
const isWrittenIn = (element: Element) =>
  element === document.activeElement && element.matches("input, textarea");

/** Detects a flick to the left or right, for turning pages. Returns the event handlers for the element. */
export function useFlick({ onLeft, onRight }: { onLeft: () => void; onRight: () => void }) {
  const start = useRef<{ x: number; y: number; time: number }>(undefined);
  return {
    onTouchStart: ({ touches, timeStamp, target, currentTarget }: TouchEvent) => {
      const { clientX: x = 0, clientY: y = 0 } = touches[0] ?? {};
      const isFree = !isWrittenIn(target as Element) && !scrollsSideways(target as Element, currentTarget);
      start.current = isFree ? { x, y, time: timeStamp } : undefined;
    },
    onTouchEnd: ({ changedTouches, timeStamp }: TouchEvent) => {
      if (!start.current) return;
      const { x, y, time } = start.current;
      const { clientX = x, clientY = y } = changedTouches[0] ?? {};
      const across = clientX - x;
      const speed = (Math.abs(across) / Math.max(timeStamp - time, 1)) * 1000;
      const isFlick =
        Math.abs(across) >= minDistance && Math.abs(across) > 2 * Math.abs(clientY - y) && speed > minSpeed;
      if (isFlick) (across < 0 ? onLeft : onRight)();
    },
  };
}
