import { scrolledByKey } from "./scrolledByKey";

/** In pixels. The space below the last line may be cut off. */
const emptyEnd = 24;

/** A `ref` for a scrolling element: fades its lower edge while there is more below. Returns the cleanup. */
export function fadeCutEnd(scroller: HTMLElement | null): (() => void) | undefined {
  if (!scroller) return undefined;
  const look = () => {
    const isCut = scroller.scrollTop + scroller.clientHeight < scroller.scrollHeight - emptyEnd;
    scroller.style.maskImage = isCut ? "linear-gradient(to top, transparent, #000 2.5rem)" : "";
  };
  const size = new ResizeObserver(look);
  for (const measured of [scroller, ...scroller.children]) size.observe(measured);
  scroller.addEventListener("scroll", look, { passive: true });
  const leaveToKeys = scrolledByKey(scroller);
  return () => {
    leaveToKeys?.();
    size.disconnect();
    scroller.removeEventListener("scroll", look);
  };
}
