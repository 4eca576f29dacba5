import { type ReactNode, useEffect, useRef, useState } from "react";
import UpIcon from "~icons/material-symbols/arrow-upward-rounded";
import { classes } from "../../../../core/ui/classes";
import { fadeCutEnd } from "../../../../core/ui/fadeCutEnd";
import { useText } from "../../../../core/ui/useText";
import { texts } from "./texts";

const showBackToTopFrom = 220;
/** The card has turned by then. */
const scrollAfterMs = 200;

interface NativeCardScrollViewProps {
  isAnswerSide: boolean;
  padding: string;
  children: ReactNode;
}

/** Scrolls a card that is longer than the screen, and scrolls to its asked mask or its answer. */
export function NativeCardScrollView({ isAnswerSide, padding, children }: NativeCardScrollViewProps) {
  const say = useText();
  const view = useRef<HTMLDivElement>(null);
  const [isFarDown, setFarDown] = useState(false);
  const shownSide = useRef(isAnswerSide);

  useEffect(() => {
    const element = view.current;
    // A new card is at its top already. Scrolling would force a layout while the previous card is animated.
    if (shownSide.current !== isAnswerSide) element?.scrollTo(0, 0);
    shownSide.current = isAnswerSide;
    if (!element) return;
    const search = new AbortController();
    const { signal } = search;
    const seek = () => !signal.aborted && scrollToPoint(element, isAnswerSide);
    let isDrawn = false;
    const size = new ResizeObserver(() => {
      // The point moves when pictures load, or when the card gets less space.
      if (isDrawn) seek();
      isDrawn = true;
    });
    for (const measured of [element, ...element.children]) size.observe(measured);
    const stopFading = fadeCutEnd(element);
    setTimeout(seek, scrollAfterMs);
    // Stops as soon as the learner scrolls, also with the button to the top.
    element.parentElement?.addEventListener("pointerdown", () => search.abort(), { signal });
    element.addEventListener("wheel", () => search.abort(), { signal, passive: true });
    return () => {
      search.abort();
      size.disconnect();
      stopFading?.();
    };
  }, [isAnswerSide]);

  return (
    <div className="relative flex min-h-0 flex-1 flex-col">
      <div
        ref={view}
        data-card-scroll
        onScroll={({ currentTarget }) => setFarDown(currentTarget.scrollTop > showBackToTopFrom)}
        className="flex min-h-0 flex-1 flex-col overflow-y-auto overflow-x-hidden overscroll-y-contain"
        style={{ padding }}
      >
        {children}
      </div>
      <button
        type="button"
        aria-label={say(texts.backToTop)}
        inert={!isFarDown}
        onClick={() => view.current?.scrollTo({ top: 0, behavior: "smooth" })}
        className={classes(
          "absolute right-3 bottom-3 flex size-11 items-center justify-center rounded-full border border-line bg-surface text-ink text-xl shadow-card transition-opacity duration-200",
          !isFarDown && "opacity-0",
        )}
      >
        <UpIcon />
      </button>
    </div>
  );
}

/** A tall picture would seem to ask for nothing if its asked mask were out of sight, so both sides show that. */
function scrollToPoint(view: HTMLElement, isAnswerSide: boolean) {
  const mask = view.querySelector("[data-asked-mask]");
  const answer = view.querySelector("[data-card-answer], .card-cloze") ?? view.querySelector("hr");
  const point = mask ?? (isAnswerSide && answer);
  if (!point) return;
  const { top: start, height } = view.getBoundingClientRect();
  const { top, bottom } = point.getBoundingClientRect();
  const isInSight = mask ? top >= start && bottom <= start + height * 0.9 : top <= start + height * 0.55;
  if (!isInSight) view.scrollBy({ top: top - start - height * 0.15, behavior: "smooth" });
}
