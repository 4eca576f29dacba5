import { type ReactNode, useEffect, useRef } from "react";
import { classes } from "../classes";
import { commonTexts } from "../commonTexts";
import { useText } from "../useText";

interface SwipePagerProps {
  count: number;
  index: number;
  onChange: (index: number) => void;
  /** Of one page: its height above all. */
  className?: string;
  children: (index: number) => ReactNode;
}

/** So long after the last movement the pages lie still. */
const settledMs = 90;

/** Pages side by side, one in view. Only that one and its neighbours are built. */
export function SwipePager({ count, index, onChange, className, children }: SwipePagerProps) {
  const say = useText();
  const ref = useRef<HTMLDivElement>(null);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(timer.current), []);
  useEffect(() => {
    const pages = ref.current;
    const left = index * (pages?.clientWidth ?? 0);
    if (pages && Math.abs(pages.scrollLeft - left) > 2) pages.scrollTo({ left, behavior: "smooth" });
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
    <div>
      <div
        ref={ref}
        onScroll={settle}
        className="flex snap-x snap-mandatory overflow-x-auto [scrollbar-width:none]"
      >
        {Array.from({ length: count }, (_, page) => (
          <div
            key={page}
            inert={page !== index}
            className={classes("w-full shrink-0 snap-center snap-always", className)}
          >
            {Math.abs(page - index) <= 1 && children(page)}
          </div>
        ))}
      </div>
      {count > 1 && (
        <div className="-mb-2 flex justify-center">
          {Array.from({ length: count }, (_, page) => (
            <button
              key={page}
              type="button"
              aria-label={say(commonTexts.pageOf(page + 1, count))}
              aria-current={page === index}
              onClick={() => onChange(page)}
              className="flex h-7 items-center px-1"
            >
              <span
                className={classes(
                  "h-1.5 rounded-full transition-all duration-200",
                  page === index ? "w-4 bg-brand" : "w-1.5 bg-muted/35",
                )}
              />
            </button>
          ))}
        </div>
      )}
    </div>
  );
}
