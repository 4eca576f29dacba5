import { type ReactNode, type TouchEvent, useRef, useState } from "react";
import RefreshIcon from "~icons/material-symbols/refresh-rounded";

interface PullToRefreshProps {
  onRefresh: () => Promise<unknown>;
  children: ReactNode;
}

/** How far the finger must pull, in pixels, and the part of that by which the icon moves. */
const triggerDistance = 110;
const iconShare = 0.45;

/** A scrolling area that calls `onRefresh` when it is pulled down at its top. */
export function PullToRefresh({ onRefresh, children }: PullToRefreshProps) {
  const [pullDistance, setPullDistance] = useState(0);
  const [isBusy, setBusy] = useState(false);
  const startY = useRef<number | undefined>(undefined);

  const begin = ({ currentTarget, touches }: TouchEvent) => {
    startY.current = currentTarget.scrollTop <= 0 && touches.length === 1 ? touches[0]?.clientY : undefined;
  };
  const move = ({ currentTarget, touches }: TouchEvent) => {
    if (startY.current === undefined || isBusy) return;
    const distance = (touches[0]?.clientY ?? 0) - startY.current;
    setPullDistance(
      currentTarget.scrollTop <= 0 ? Math.min(Math.max(distance, 0), triggerDistance * 1.3) : 0,
    );
  };
  const end = async () => {
    startY.current = undefined;
    setPullDistance(0);
    if (pullDistance < triggerDistance || isBusy) return;
    setBusy(true);
    try {
      await onRefresh();
    } finally {
      setBusy(false);
    }
  };

  const height = isBusy ? triggerDistance * iconShare : pullDistance * iconShare;
  return (
    <div
      className="relative h-full overflow-y-auto overscroll-y-contain"
      onTouchStart={begin}
      onTouchMove={move}
      onTouchEnd={end}
      onTouchCancel={end}
    >
      <div
        aria-hidden
        className="pointer-events-none absolute inset-x-0 -top-10 z-10 flex justify-center"
        style={{
          transform: `translateY(${height}px)`,
          opacity: Math.min(height / (triggerDistance * iconShare), 1),
          transition: pullDistance ? undefined : "transform 200ms, opacity 200ms",
        }}
      >
        <span className="flex size-9 items-center justify-center rounded-full bg-surface text-brand text-xl shadow-card">
          <RefreshIcon
            className={isBusy ? "animate-spin" : undefined}
            style={isBusy ? undefined : { transform: `rotate(${pullDistance * 2.4}deg)` }}
          />
        </span>
      </div>
      {children}
    </div>
  );
}
