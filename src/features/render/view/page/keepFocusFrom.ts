import { isInert } from "../../../../core/ui/inertProps";

/** The frames of cards, with their `onTaken` callbacks. */
const frames = new WeakMap<Element, () => void>();
/** The element outside all frames that had the focus last. */
let lastFocused: HTMLElement | undefined;

/**
 * Prevents a card in the background from taking the keyboard focus, because its scripts could then read what
 * is typed elsewhere. The focus returns at once, and `onTaken` is called. This lasts for the frame's whole
 * life, because hidden frames can take the focus, too.
 */
export function keepFocusFrom(frame: HTMLIFrameElement, onTaken: () => void) {
  frames.set(frame, onTaken);
  addEventListener("focusin", rememberFocus);
  addEventListener("blur", handleBlur);
}

function rememberFocus({ target }: FocusEvent) {
  if (target instanceof HTMLElement && !(target instanceof HTMLIFrameElement)) lastFocused = target;
}

function handleBlur() {
  checkFocus();
  // Firefox updates `activeElement` only after the event.
  setTimeout(checkFocus);
}

function checkFocus() {
  const taker = document.activeElement;
  const onTaken = taker && frames.get(taker);
  if (!onTaken || !isInert(taker)) return;
  if (lastFocused?.isConnected) lastFocused.focus({ preventScroll: true });
  else (taker as HTMLElement).blur();
  onTaken();
}
