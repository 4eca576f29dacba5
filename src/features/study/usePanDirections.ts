import { type RefObject, useEffect } from "react";

/**
 * Leaves the browser only those swipes that can scroll the card further; all others reach the page and rate. The
 * browser decides when the finger comes down, so this has to be settled before.
 */
export function usePanDirections(card: RefObject<HTMLElement | null>, enabled: boolean) {
  useEffect(() => {
    const element = card.current;
    if (!element || !enabled) return;
    const settle = () => {
      for (const scroller of element.querySelectorAll<HTMLElement>("[data-card-scroll]")) {
        const { scrollTop, scrollHeight, clientHeight, style } = scroller;
        const up = scrollTop > 0 && "pan-up";
        const down = scrollTop + clientHeight < scrollHeight - 1 && "pan-down";
        style.touchAction = [up, down].filter(Boolean).join(" ") || "none";
      }
    };
    const sizes = new ResizeObserver(settle);
    const watch = () => {
      settle();
      sizes.disconnect();
      for (const scroller of element.querySelectorAll("[data-card-scroll], [data-card-scroll] > *"))
        sizes.observe(scroller);
    };
    const content = new MutationObserver(watch);
    watch();
    content.observe(element, { childList: true, subtree: true });
    element.addEventListener("scroll", settle, { capture: true, passive: true });
    return () => {
      sizes.disconnect();
      content.disconnect();
      element.removeEventListener("scroll", settle, { capture: true });
    };
  }, [card, enabled]);
}
