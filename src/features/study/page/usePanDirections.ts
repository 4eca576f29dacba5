import { type RefObject, useEffect } from "react";

/** Parts of a card that scroll sideways if they are too wide. */
const sidewaysScrollers = "pre, table, :has(> .katex-display)";

/**
 * Decides which swipes scroll a card's text and which ones rate the card. If the text is too long, the
 * browser gets both vertical directions, even at the top and the end: learners swipe until nothing moves, and
 * the last swipe would rate the card. The browser reads `touch-action` when the finger touches the screen, so
 * it is set in advance.
 */
export function usePanDirections(card: RefObject<HTMLElement | null>, enabled: boolean) {
  useEffect(() => {
    const element = card.current;
    if (!element || !enabled) return;
    // The header and the edges of the card never scroll.
    element.style.touchAction = "none";
    const scrollers = () => element.querySelectorAll<HTMLElement>("[data-card-scroll]");
    const settle = () => {
      for (const scroller of scrollers()) {
        const upDown = scroller.scrollHeight > scroller.clientHeight + 1 ? "pan-y" : "";
        scroller.style.touchAction = upDown || "none";
        for (const wide of scroller.querySelectorAll<HTMLElement>(sidewaysScrollers)) {
          const sideways = wide.scrollWidth > wide.clientWidth + 1 ? "pan-x" : "";
          wide.style.touchAction = `${sideways} ${upDown}`.trim() || "none";
        }
      }
    };
    // Reports right after the layout, also for new elements. Reading sizes before would force another layout.
    const sizes = new ResizeObserver(settle);
    const watch = () => {
      sizes.disconnect();
      for (const scroller of scrollers())
        for (const sized of [scroller, ...scroller.children]) sizes.observe(sized);
    };
    const content = new MutationObserver(watch);
    watch();
    content.observe(element, { childList: true, subtree: true });
    return () => {
      sizes.disconnect();
      content.disconnect();
      for (const { style } of [element, ...element.querySelectorAll<HTMLElement>("[style*=touch-action]")])
        style.touchAction = "";
    };
  }, [card, enabled]);
}

/** Whether a drag that starts sideways and then turns vertical, as thumbs do, is meant to scroll. */
export const keepsUpright = (target: EventTarget | null): boolean =>
  target instanceof Element &&
  target.closest<HTMLElement>("[data-card-scroll]")?.style.touchAction === "pan-y";
