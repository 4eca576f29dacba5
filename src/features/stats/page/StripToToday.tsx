import { type ReactNode, useLayoutEffect, useRef } from "react";
import { scrolledByKey } from "../../../core/ui/scrolledByKey";

interface StripToTodayProps {
  /** Of what lies in it. */
  width: number;
  children: ReactNode;
}

/** Scrolls sideways through the past, and begins at its right end, where today is. */
export function StripToToday({ width, children }: StripToTodayProps) {
  const strip = useRef<HTMLDivElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another width is another range, which begins at its end too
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
