import { isOutOfReach } from "../outOfReach";

/** Whoever goes by keyboard or screen reader goes on at the title of what has come, unless they are somewhere in it. */
export function focusTitle(page: HTMLElement) {
  // Tabs out of sight have titles, too.
  const titles = [...page.querySelectorAll<HTMLElement>("h1:not(:empty)")];
  const title = titles.find((each) => each.offsetParent && !isOutOfReach(each));
  if (title && !page.contains(document.activeElement)) focusText(title);
}

/** The `ref` of a title that takes the place of what had the focus. */
export function takeLostFocus(title: HTMLElement | null) {
  if (title && document.activeElement === document.body) focusText(title);
}

function focusText(text: HTMLElement) {
  text.tabIndex = -1;
  text.focus({ preventScroll: true });
}
