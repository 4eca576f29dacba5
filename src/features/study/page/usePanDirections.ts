import { type RefObject, useEffect } from "react";

/**
 * Leaves the browser only those swipes that can scroll the card further; all others reach the page and rate. The
 * browser decides when the finger comes down, so this has to be settled before.
 */
export function usePanDirections(card: RefObject<HTMLElement | null>, enabled: boolean) {
  useEffect(() => {
    const element = card.current;
    if (!element || !enabled) return;
    const scrollers = () => element.querySelectorAll<HTMLElement>("[data-card-scroll]");
    const settle = () => {
      for (const { scrollTop, scrollHeight, clientHeight, style } of scrollers()) {
        const up = scrollTop > 0 && "pan-up";
        const down = scrollTop + clientHeight < scrollHeight - 1 && "pan-down";
        style.touchAction = [up, down].filter(Boolean).join(" ") || "none";
      }
    };
    // It reports right after the layout, also what it has only begun to watch. To ask earlier would cost a layout more.
    const sizes = new ResizeObserver(settle);
    const watch = () => {
      sizes.disconnect();
      for (const scroller of scrollers())
        for (const sized of [scroller, ...scroller.children]) sizes.observe(sized);
    };
    const content = new MutationObserver(watch);
    watch();
    content.observe(element, { childList: true, subtree: true });
    element.addEventListener("scroll", settle, { capture: true, passive: true });
    return () => {
      sizes.disconnect();
      content.disconnect();
      element.removeEventListener("scroll", settle, { capture: true });
      for (const { style } of scrollers()) style.touchAction = "";
    };
  }, [card, enabled]);
}
