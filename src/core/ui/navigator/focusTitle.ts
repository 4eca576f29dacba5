import { isInert } from "../inertProps";

/**
 * For keyboards and screen readers: moves the focus to a new page's title, unless it is in the page already.
 */
export function focusTitle(page: HTMLElement) {
  const holder = document.activeElement;
  // The browser takes the focus from a hidden element only at the next frame.
  if (holder && page.contains(holder) && isRendered(holder)) return;
  // Hidden tabs have titles, too.
  const titles = [...page.querySelectorAll<HTMLElement>("h1:not(:empty)")];
  const title = titles.find((each) => each.offsetParent && !isInert(each) && isRendered(each));
  if (title) focusText(title);
}

/** False in a tab that has just been hidden. Older browsers do not tell. */
const isRendered = (element: Element) => element.checkVisibility?.() ?? true;

/** A `ref` for a title: gives it the focus if the focused element was removed. */
export function takeLostFocus(title: HTMLElement | null) {
  if (title && document.activeElement === document.body) focusText(title);
}

function focusText(text: HTMLElement) {
  text.tabIndex = -1;
  text.focus({ preventScroll: true });
}
