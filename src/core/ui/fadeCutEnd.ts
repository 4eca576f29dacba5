import { scrolledByKey } from "./scrolledByKey";

/** In pixels. Below the last line, nothing is missed. */
const emptyEnd = 24;

/** Fades the lower edge of something that scrolls while there is more below it. Gives back a way to stop; so it is a ref, too. */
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
