import { type ReactNode, useEffect, useRef, useState } from "react";
import UpIcon from "~icons/material-symbols/arrow-upward-rounded";
import { classes } from "../../../../core/ui/classes";
import { fadeCutEnd } from "../../../../core/ui/fadeCutEnd";
import { useText } from "../../../../core/ui/useText";
import { texts } from "./texts";

const backToTopFrom = 220;
/** Once the card has turned. */
const answerSoughtAfterMs = 200;

interface NativeCardScrollViewProps {
  isAnswerSide: boolean;
  padding: string;
  children: ReactNode;
}

/** Scrolls a card that is longer than the screen, and brings an answer into sight that lies too far down. */
export function NativeCardScrollView({ isAnswerSide, padding, children }: NativeCardScrollViewProps) {
  const say = useText();
  const view = useRef<HTMLDivElement>(null);
  const [isFarDown, setFarDown] = useState(false);
  const shownSide = useRef(isAnswerSide);

  useEffect(() => {
    const element = view.current;
    // A new card stands at its top. To scroll it would cost a layout, while the one before flies off.
    if (shownSide.current !== isAnswerSide) element?.scrollTo(0, 0);
    shownSide.current = isAnswerSide;
    if (!element) return;
    const search = new AbortController();
    const { signal } = search;
    const seek = () => !signal.aborted && scrollToAnswer(element);
    let isDrawn = false;
    const size = new ResizeObserver(() => {
      // Whatever takes a part of the card's room pushes the answer down. So do pictures that arrive.
      if (isAnswerSide && isDrawn) seek();
      isDrawn = true;
    });
    for (const measured of [element, ...element.children]) size.observe(measured);
    const stopFading = fadeCutEnd(element);
    if (isAnswerSide) setTimeout(seek, answerSoughtAfterMs);
    // A learner who scrolls goes their own way.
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
        onScroll={({ currentTarget }) => setFarDown(currentTarget.scrollTop > backToTopFrom)}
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
