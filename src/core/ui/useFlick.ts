import { type TouchEvent, useRef } from "react";

/** In pixels and pixels a second: a finger that moves less or slower has only touched, or scrolled. */
const shortest = 30;
const slowest = 300;

/** For what is leafed through: tells when a finger flicks to the left or right. The handlers go on the element. */
export function useFlick({ onLeft, onRight }: { onLeft: () => void; onRight: () => void }) {
  const start = useRef({ x: 0, y: 0, time: 0 });
  return {
    onTouchStart: ({ touches, timeStamp }: TouchEvent) => {
      const { clientX: x = 0, clientY: y = 0 } = touches[0] ?? {};
      start.current = { x, y, time: timeStamp };
    },
    onTouchEnd: ({ changedTouches, timeStamp }: TouchEvent) => {
      const { x, y, time } = start.current;
      const { clientX = x, clientY = y } = changedTouches[0] ?? {};
      const across = clientX - x;
      const speed = (Math.abs(across) / Math.max(timeStamp - time, 1)) * 1000;
      const isFlick =
        Math.abs(across) >= shortest && Math.abs(across) > 2 * Math.abs(clientY - y) && speed > slowest;
      if (isFlick) (across < 0 ? onLeft : onRight)();
    },
  };
}
