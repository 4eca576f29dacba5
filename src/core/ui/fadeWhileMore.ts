/** The `ref` of what scrolls down: its lower edge fades for as long as there is more. */
export function fadeWhileMore(scroller: HTMLElement | null) {
  if (!scroller) return undefined;
  const look = () => {
    const below = scroller.scrollHeight - scroller.clientHeight - scroller.scrollTop;
    scroller.style.maskImage = below > 4 ? "linear-gradient(#000 calc(100% - 2rem), transparent)" : "";
  };
  const sizes = new ResizeObserver(look);
  for (const element of [scroller, ...scroller.children]) sizes.observe(element);
  scroller.addEventListener("scroll", look, { passive: true });
  return () => {
    sizes.disconnect();
    scroller.removeEventListener("scroll", look);
  };
}
