import { type ReactNode, useEffect, useRef, useState } from "react";
import UpIcon from "~icons/material-symbols/arrow-upward-rounded";
import { classes } from "../../../../core/ui/classes";
import { fadeCutEnd } from "../../../../core/ui/fadeCutEnd";
import { useText } from "../../../../core/ui/useText";
import { texts } from "./texts";

const showBackToTopFrom = 220;
/** The card has turned by then. */
const scrollToAnswerAfterMs = 200;

interface NativeCardScrollViewProps {
  isAnswerSide: boolean;
  padding: string;
  children: ReactNode;
}

/** Scrolls a card that is longer than the screen, and scrolls to the answer if that is too far down. */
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
    const seek = () => !signal.aborted && scrollToAnswer(element);
    let isDrawn = false;
    const size = new ResizeObserver(() => {
      // The answer moves down when pictures load, or when the card gets less space.
      if (isAnswerSide && isDrawn) seek();
      isDrawn = true;
    });
    for (const measured of [element, ...element.children]) size.observe(measured);
    const stopFading = fadeCutEnd(element);
    if (isAnswerSide) setTimeout(seek, scrollToAnswerAfterMs);
    // Stops as soon as the learner scrolls.
    element.addEventListener("pointerdown", () => search.abort(), { signal });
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

function scrollToAnswer(view: HTMLElement) {
  const answer = view.querySelector("[data-card-answer], .card-cloze") ?? view.querySelector("hr");
  if (!answer) return;
  const top = answer.getBoundingClientRect().top - view.getBoundingClientRect().top;
  if (top > view.clientHeight * 0.55) {
    view.scrollBy({ top: top - view.clientHeight * 0.15, behavior: "smooth" });
  }
}
