import { type RefObject, useEffect } from "react";

/** Parts of a card that scroll by themselves when they are too wide. */
const sidewaysScrollers = "pre, table, :has(> .katex-display)";

/**
 * Where the text of a card can scroll, up and down belong to the browser; all other swipes reach the page and rate.
 * Both ways are kept at every place: people flick until nothing moves, and one flick too many would rate the card. The
 * browser decides when the finger comes down, so this has to be settled before.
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
    return () => {
      sizes.disconnect();
      content.disconnect();
      for (const { style } of [element, ...element.querySelectorAll<HTMLElement>("[style*=touch-action]")])
        style.touchAction = "";
    };
  }, [card, enabled]);
}

/** A drag that began sideways and turns upright, as a thumb does, was meant to scroll. */
export const keepsUpright = (target: EventTarget | null): boolean =>
  target instanceof Element &&
  target.closest<HTMLElement>("[data-card-scroll]")?.style.touchAction === "pan-y";
