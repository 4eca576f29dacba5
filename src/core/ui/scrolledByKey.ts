/**
 * The `ref` of what scrolls and may hold nothing to press: the keyboard gets to it while some of it is cut off.
 * Not every browser sees to that itself.
 */
export function scrolledByKey(scroller: HTMLElement | null): (() => void) | undefined {
  if (!scroller) return undefined;
  const size = new ResizeObserver(() => {
    const { scrollHeight, clientHeight, scrollWidth, clientWidth } = scroller;
    if (scrollHeight > clientHeight + 1 || scrollWidth > clientWidth + 1) scroller.tabIndex = 0;
    else scroller.removeAttribute("tabindex");
  });
  for (const measured of [scroller, ...scroller.children]) size.observe(measured);
  return () => size.disconnect();
}
