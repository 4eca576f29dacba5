/** What phones take for a double tap: so soon after the first, and so close to it. */
export const doubleTapMs = 300;
const reach = 32;

interface Tap {
  x: number;
  y: number;
  at: number;
  target: EventTarget | null;
  isSecond: boolean;
}

let last: Tap | undefined;
let cover: HTMLElement | undefined;
let uncovering: ReturnType<typeof setTimeout>;

function uncoverAfter(ms: number) {
  clearTimeout(uncovering);
  uncovering = setTimeout(uncover, ms);
}

function uncover() {
  clearTimeout(uncovering);
  cover?.remove();
  cover = undefined;
}

/** Follows every tap until the returned function is called. */
export function followTaps(): () => void {
  let pressed: PointerEvent | undefined;
  const onDown = (event: PointerEvent) => {
    pressed = event;
    // A finger that comes down elsewhere means what it sees. Under one on the cover, that stays until it has lifted.
    if (isOnCover(event)) uncoverAfter(doubleTapMs);
    else uncover();
  };
  const onUp = ({ clientX: x, clientY: y, timeStamp: at, target }: PointerEvent) => {
    const isNear = (place?: { x: number; y: number }) =>
      !!place && Math.hypot(x - place.x, y - place.y) < reach;
    if (isNear(pressed)) last = { x, y, at, target, isSecond: isNear(last) && at - last!.at < doubleTapMs };
  };
  window.addEventListener("pointerdown", onDown, true);
  window.addEventListener("pointerup", onUp, true);
  return () => {
    window.removeEventListener("pointerdown", onDown, true);
    window.removeEventListener("pointerup", onUp, true);
  };
}

/** Whether the tap that is being answered is the second half of a double tap. */
export const isSecondTap = (): boolean => last?.isSecond ?? false;

/** Whether the last tap pressed a button, and did not only touch the page. */
export const wasButtonTapped = (): boolean =>
  last?.target instanceof Element && !!last.target.closest("button");

/**
 * Call it when something else comes into view. The second half of a double tap was meant for what stood there before,
 * so for that long nothing can be pressed at the finger's place. Everywhere else the page answers at once.
 */
export function coverLastTap() {
  if (!last) return;
  // On a slow phone the time may be over before this is drawn, and the second tap has waited just as long.
  const restMs = Math.max(0, last.at + doubleTapMs - performance.now());
  uncover();
  cover = document.createElement("div");
  Object.assign(cover.style, {
    position: "fixed",
    inset: `${last.y - reach}px auto auto ${last.x - reach}px`,
    width: `${reach * 2}px`,
    height: `${reach * 2}px`,
    zIndex: "99",
  });
  // The menu of the home screen listens to the whole window.
  for (const type of ["pointerdown", "pointerup", "click"])
    cover.addEventListener(type, (event) => event.stopPropagation());
  document.body.append(cover);
  // While a phone is busy drawing, the second tap waits, too.
  requestAnimationFrame(() => cover && uncoverAfter(restMs));
}

export const isOnCover = ({ target }: Event): boolean => !!cover && target === cover;
