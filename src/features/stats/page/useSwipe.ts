import { type TouchEvent, useRef } from "react";

/** Pixels a second; slower fingers were not swiping. */
const slowest = 120;
const shortest = 24;

interface Start {
  x: number;
  y: number;
  time: number;
  /** Whether the finger is on something that could itself scroll to the left or right. */
  scrolls: { left: boolean; right: boolean };
}

/** Turns a page with a swipe: forward, to the left. What lies under the finger scrolls first. */
export function useSwipe(turn: (pages: 1 | -1) => void) {
  const start = useRef<Start>(undefined);
  return {
    onTouchStart({ touches, target, currentTarget, timeStamp }: TouchEvent) {
      const touch = touches[0];
      start.current =
        touch && touches.length === 1
          ? {
              x: touch.clientX,
              y: touch.clientY,
              time: timeStamp,
              scrolls: scrollsUnder(target as Element, currentTarget),
            }
          : undefined;
    },
    onTouchMove({ nativeEvent }: TouchEvent) {
      // The finger reads a chart.
      if (nativeEvent.defaultPrevented) start.current = undefined;
    },
    onTouchEnd({ changedTouches, timeStamp }: TouchEvent) {
      const began = start.current;
      const touch = changedTouches[0];
      start.current = undefined;
      if (!began || !touch) return;
      const across = touch.clientX - began.x;
      const down = touch.clientY - began.y;
      const speed = (Math.abs(across) / (timeStamp - began.time)) * 1000;
      if (Math.abs(across) < Math.max(shortest, 2 * Math.abs(down)) || speed <= slowest) return;
      const forward = across < 0;
      if (!(forward ? began.scrolls.right : began.scrolls.left)) turn(forward ? 1 : -1);
    },
  };
}

function scrollsUnder(target: Element, frame: Element): Start["scrolls"] {
  for (let element: Element | null = target; element && element !== frame; element = element.parentElement) {
    const { scrollLeft, scrollWidth, clientWidth } = element;
    // An overflow of less than a pixel is only rounded.
    if (element instanceof HTMLElement && scrollWidth > clientWidth + 1)
      return { left: scrollLeft > 1, right: scrollLeft + clientWidth < scrollWidth - 1 };
  }
  return { left: false, right: false };
}
