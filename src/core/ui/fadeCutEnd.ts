import { scrolledByKey } from "./scrolledByKey";

/** In pixels. The space below the last line may be cut off. */
const emptyEnd = 24;

/** A `ref` for a scrolling element: fades its lower edge while there is more below. Returns the cleanup. */
export function fadeCutEnd(scroller: HTMLElement | null): (() => void) | undefined {
  if (!scroller) return undefined;
  const updateFade = () => {
    const isCut = scroller.scrollTop + scroller.clientHeight < scroller.scrollHeight - emptyEnd;
    scroller.style.maskImage = isCut ? "linear-gradient(to top, transparent, #000 2.5rem)" : "";
  };
  const sizeObserver = new ResizeObserver(updateFade);
  for (const measured of [scroller, ...scroller.children]) sizeObserver.observe(measured);
  scroller.addEventListener("scroll", updateFade, { passive: true });
  const stopScrollingByKey = scrolledByKey(scroller);
  return () => {
    stopScrollingByKey?.();
    sizeObserver.disconnect();
    scroller.removeEventListener("scroll", updateFade);
  };
}
