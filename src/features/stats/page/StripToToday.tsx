import { type ReactNode, useLayoutEffect, useRef } from "react";
import { scrolledByKey } from "../../../core/ui/scrolledByKey";

interface StripToTodayProps {
  /** The width of the content. */
  width: number;
  children: ReactNode;
}

/** Scrolls horizontally through past days, and starts at the right end, which is today. */
export function StripToToday({ width, children }: StripToTodayProps) {
  const strip = useRef<HTMLDivElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new width means a new range, which also starts at its end
  useLayoutEffect(() => {
    strip.current!.scrollLeft = strip.current!.scrollWidth;
    return scrolledByKey(strip.current);
  }, [width]);
  return (
    <div ref={strip} className="min-w-0 flex-1 overflow-x-auto [scrollbar-width:none]">
      {children}
    </div>
  );
}
