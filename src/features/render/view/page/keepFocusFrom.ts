import { isOutOfReach } from "../../../../core/ui/outOfReach";

/** The frames of cards, with what to do when one of them takes the keyboard. */
const frames = new WeakMap<Element, () => void>();
/** Where the focus was last, outside of all frames. */
let before: HTMLElement | undefined;

/**
 * A card that only waits, beneath another or under a page, has no use for the keyboard: a script that takes it could read what
 * is typed elsewhere. It loses it at once, and `onTaken` is called. Also while the frame is hidden, so it holds for its whole
 * life.
 */
export function keepFocusFrom(frame: HTMLIFrameElement, onTaken: () => void) {
  frames.set(frame, onTaken);
  addEventListener("focusin", remember);
  addEventListener("blur", lookAtBlur);
}

function remember({ target }: FocusEvent) {
  if (target instanceof HTMLElement && !(target instanceof HTMLIFrameElement)) before = target;
}

function lookAtBlur() {
  look();
  // Firefox names the frame that took the focus only after the event.
  setTimeout(look);
}

function look() {
  const taker = document.activeElement;
  const onTaken = taker && frames.get(taker);
  if (!onTaken || !isOutOfReach(taker)) return;
  if (before?.isConnected) before.focus({ preventScroll: true });
  else (taker as HTMLElement).blur();
  onTaken();
}
