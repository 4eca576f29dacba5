import { type RefObject, useEffect } from "react";

/** Parts of a card that scroll by themselves when they are too wide. */
const sidewaysScrollers = "pre, table, :has(> .katex-display)";

/** Where something can still scroll. Both ways have a word of their own: the two together are no valid style. */
function panOf(axis: "x" | "y", offset: number, furthest: number): string {
  const [back, on] = axis === "x" ? ["pan-left", "pan-right"] : ["pan-up", "pan-down"];
  const canGoBack = offset > 0;
  const canGoOn = offset < furthest - 1;
  if (canGoBack && canGoOn) return `pan-${axis}`;
  return canGoBack ? back : canGoOn ? on : "";
}

/**
 * Leaves the browser only those swipes that can scroll the card further; all others reach the page and rate. The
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
        const { scrollTop, scrollHeight, clientHeight, style } = scroller;
        const upDown = panOf("y", scrollTop, scrollHeight - clientHeight);
        style.touchAction = upDown || "none";
        for (const wide of scroller.querySelectorAll<HTMLElement>(sidewaysScrollers)) {
          const sideways = panOf("x", wide.scrollLeft, wide.scrollWidth - wide.clientWidth);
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
    element.addEventListener("scroll", settle, { capture: true, passive: true });
    return () => {
      sizes.disconnect();
      content.disconnect();
      element.removeEventListener("scroll", settle, { capture: true });
      for (const { style } of [element, ...element.querySelectorAll<HTMLElement>("[style*=touch-action]")])
        style.touchAction = "";
    };
  }, [card, enabled]);
}
