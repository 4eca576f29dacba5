import { nextPaint } from "./nextPaint";

/** The maximum time, and the distance in pixels, between the two taps of a double tap. */
export const doubleTapMs = 300;
const reach = 32;
/** Nobody can see new content and tap it sooner. */
const reactionMs = 200;

interface Tap {
  x: number;
  y: number;
  at: number;
  isOnButton: boolean;
  isSecond: boolean;
  /** Whether new content has appeared since. */
  isBlocked?: boolean;
}

/** A press of a button with Enter or the space bar. */
interface KeyPress {
  at: number;
  /** Whether new content has appeared since. */
  isBlocked?: boolean;
}

let lastTap: Tap | undefined;
/** When new content last appeared. */
let changedAt = 0;
let lastPress: KeyPress | undefined;
let cover: HTMLElement | undefined;
let uncoverTimer: ReturnType<typeof setTimeout>;

function uncoverAfter(ms: number) {
  clearTimeout(uncoverTimer);
  uncoverTimer = setTimeout(uncover, ms);
}

function uncover() {
  clearTimeout(uncoverTimer);
  cover?.remove();
  cover = undefined;
}

/** Tracks all taps, and presses of buttons by keyboard, until the returned function is called. */
export function followTaps(): () => void {
  let pressEvent: PointerEvent | undefined;
  const onDown = (event: PointerEvent) => {
    pressEvent = event;
    // A busy phone may deliver the second tap after the cover has been removed.
    const isLate =
      !isOnCover(event) &&
      !!lastTap?.isBlocked &&
      Math.hypot(lastTap.x - event.clientX, lastTap.y - event.clientY) < reach &&
      event.timeStamp - lastTap.at < doubleTapMs;
    if (isLate) {
      coverLastTap();
      event.stopImmediatePropagation();
    }
    // A tap elsewhere is meant for the new content. Under a finger, the cover stays until the finger lifts.
    if (isLate || isOnCover(event)) uncoverAfter(doubleTapMs);
    else uncover();
  };
  const onUp = ({ clientX: x, clientY: y, timeStamp: at, target }: PointerEvent) => {
    const isNear = (place?: { x: number; y: number }) =>
      !!place && Math.hypot(x - place.x, y - place.y) < reach;
    // Looked up at once, since the tap may remove its target, such as the second line of a button.
    const isOnButton = target instanceof Element && !!target.closest("button");
    if (!pressEvent || !isNear(pressEvent)) return;
    const isSecond = isNear(lastTap) && at - lastTap!.at < doubleTapMs;
    // A long press may have put new buttons under the finger, which an impatient second tap would press.
    const isBlocked = changedAt - pressEvent.timeStamp > doubleTapMs;
    lastTap = { x, y, at, isOnButton, isSecond, isBlocked };
  };
  const onKeyDown = (event: KeyboardEvent) => {
    const { key, target, repeat, timeStamp: at } = event;
    const isPress = key === "Enter" || key === " ";
    // After another key, such as a letter in a search field that has opened, a press is meant for the new content.
    if (isPress && lastPress?.isBlocked && (repeat || at - lastPress.at < doubleTapMs)) {
      event.preventDefault();
      event.stopImmediatePropagation();
    } else if (!repeat) lastPress = isPress && target instanceof HTMLButtonElement ? { at } : undefined;
  };
  const onFocus = ({ target }: FocusEvent) => {
    // The next press is the first one on this button.
    if (lastPress && target instanceof HTMLButtonElement) lastPress.at = Number.NEGATIVE_INFINITY;
  };
  window.addEventListener("pointerdown", onDown, true);
  window.addEventListener("pointerup", onUp, true);
  window.addEventListener("keydown", onKeyDown, true);
  window.addEventListener("focusin", onFocus);
  return () => {
    window.removeEventListener("focusin", onFocus);
    window.removeEventListener("keydown", onKeyDown, true);
    window.removeEventListener("pointerdown", onDown, true);
    window.removeEventListener("pointerup", onUp, true);
  };
}

/** Whether the current tap is the second one of a double tap. */
export const isDoubleTap = (): boolean => lastTap?.isSecond ?? false;

/** Whether the last tap was on a button. */
export const wasButtonTapped = (): boolean => lastTap?.isOnButton ?? false;

/**
 * Call it when new content appears. The second tap of a double tap was meant for the old content, so for a
 * moment an invisible cover catches taps at that position. The rest of the page reacts at once. The same goes
 * for a key that is pressed twice or held down on a button.
 */
export function blockDoubleTap() {
  changedAt = performance.now();
  if (lastPress) lastPress.isBlocked = true;
  if (!lastTap) return;
  const { at } = lastTap;
  lastTap.isBlocked = true;
  coverLastTap();
  // On a slow phone, the new content may be drawn just before an impatient second tap.
  void nextPaint().then(
    () => cover && uncoverAfter(Math.max(reactionMs, at + doubleTapMs - performance.now())),
  );
}

/** For a button that removes its row: the next one moves to its place, and a double tap would also remove that. */
export const removingOne = (remove: () => void) => () => {
  remove();
  blockDoubleTap();
};

function coverLastTap() {
  if (!lastTap) return;
  uncover();
  cover = document.createElement("div");
  Object.assign(cover.style, {
    position: "fixed",
    inset: `${lastTap.y - reach}px auto auto ${lastTap.x - reach}px`,
    width: `${reach * 2}px`,
    height: `${reach * 2}px`,
    zIndex: "99",
  });
  // The menu of the home screen listens to the whole window.
  for (const type of ["pointerdown", "pointerup", "click"])
    cover.addEventListener(type, (event) => event.stopPropagation());
  // Otherwise a text field that has just opened would lose the focus, and the phone's keyboard would close.
  cover.addEventListener("mousedown", (event) => event.preventDefault());
  // A finger that rests until the cover is removed would press the new content when it lifts. Touch events still
  // go to the removed cover.
  cover.addEventListener("touchend", (event) => event.preventDefault());
  document.body.append(cover);
}

export const isOnCover = ({ target }: Event): boolean => !!cover && target === cover;
