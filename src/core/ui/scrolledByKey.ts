/**
 * A `ref` for a scrolling element without buttons: makes it focusable while its content is cut off, so that
 * it can be scrolled by keyboard. Not every browser does that itself.
 */
export function scrolledByKey(scroller: HTMLElement | null): (() => void) | undefined {
  if (!scroller) return undefined;
  const sizeObserver = new ResizeObserver(() => {
    const { scrollHeight, clientHeight, scrollWidth, clientWidth } = scroller;
    if (scrollHeight > clientHeight + 1 || scrollWidth > clientWidth + 1) scroller.tabIndex = 0;
    else scroller.removeAttribute("tabindex");
  });
  for (const measured of [scroller, ...scroller.children]) sizeObserver.observe(measured);
  return () => sizeObserver.disconnect();
}
