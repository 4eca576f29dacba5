/** The nearest ancestor that scrolls vertically. */
export function scrollerOf(element: HTMLElement | null): HTMLElement | null {
  for (let above = element?.parentElement; above; above = above.parentElement)
    if (/auto|scroll/.test(getComputedStyle(above).overflowY)) return above;
  return null;
}
