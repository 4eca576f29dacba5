import { type ReactNode, useEffect, useLayoutEffect, useRef } from "react";
import { classes } from "../classes";
import { useIsDrawn } from "../useIsDrawn";

export interface SwipePagesProps {
  count: number;
  index: number;
  onChange: (index: number) => void;
  /** For each page, mainly to set its height. */
  className?: string;
  /** For the row of pages. */
  rowClassName?: string;
  children: (index: number) => ReactNode;
}

/** How long after the last scroll event the pages have come to rest. */
const settledMs = 90;

/** Pages side by side, with one visible at a time. Only that one and its neighbours are rendered. */
export function SwipePages({ count, index, onChange, className, rowClassName, children }: SwipePagesProps) {
  const ref = useRef<HTMLDivElement>(null);
  const isDrawn = useIsDrawn();
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(timer.current), []);
  const isShown = useRef(false);
  useLayoutEffect(() => {
    const pages = ref.current;
    const left = index * (pages?.clientWidth ?? 0);
    const behavior = isShown.current ? "smooth" : "instant";
    if (pages && Math.abs(pages.scrollLeft - left) > 2) pages.scrollTo({ left, behavior });
    isShown.current = true;
  }, [index]);
  const settle = () => {
    clearTimeout(timer.current);
    timer.current = setTimeout(() => {
      const { scrollLeft = 0, clientWidth = 0 } = ref.current ?? {};
      const next = clientWidth > 0 ? Math.round(scrollLeft / clientWidth) : index;
      if (next !== index && next < count) onChange(next);
    }, settledMs);
  };
  return (
    <div
      ref={ref}
      onScroll={settle}
      className={classes("flex snap-x snap-mandatory overflow-x-auto [scrollbar-width:none]", rowClassName)}
    >
      {Array.from({ length: count }, (_, page) => (
        <div
          key={page}
          inert={page !== index}
          className={classes("w-full shrink-0 snap-center snap-always", className)}
        >
          {Math.abs(page - index) <= Number(isDrawn) && children(page)}
        </div>
      ))}
    </div>
  );
}
