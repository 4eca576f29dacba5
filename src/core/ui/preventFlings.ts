/** In pixels. Within this distance, the finger may still tap. */
const slop = 8;

/** In these, a finger moves the cursor. */
const textFields = "input:not([type=range]), textarea, [contenteditable]";

/**
 * A `ref` for an element that handles drags itself: lets the tap after a quick drag through. Chromium takes such a
 * drag for a fling, even where `touch-action` forbids scrolling, and the next tap for the one that stops the
 * fling, so it sends no click. Returns the cleanup.
 */
export function preventFlings(element: HTMLElement | null): (() => void) | undefined {
  if (!element) return undefined;
  let start: Touch | undefined;
  let allowed = "";
  const onStart = (event: TouchEvent) => {
    const target = event.target as Element;
    const isDrag = event.touches.length === 1 && !target.closest(textFields);
    start = isDrag ? event.touches[0] : undefined;
    allowed = allowedPans(target);
  };
  const onMove = (event: TouchEvent) => {
    const [touch] = event.touches;
    if (!start || !touch || !event.cancelable) return;
    const across = Math.abs(touch.clientX - start.clientX);
    const down = Math.abs(touch.clientY - start.clientY);
    if (Math.hypot(across, down) < slop) return;
    if (!allowed.includes(across > down ? "pan-x" : "pan-y")) event.preventDefault();
  };
  element.addEventListener("touchstart", onStart, { passive: true });
  element.addEventListener("touchmove", onMove, { passive: false });
  return () => {
    element.removeEventListener("touchstart", onStart);
    element.removeEventListener("touchmove", onMove);
  };
}

/** Returns the directions in which the browser may scroll, by the nearest element that restricts them. */
function allowedPans(target: Element): string {
  for (let each: Element | null = target; each; each = each.parentElement) {
    const { touchAction } = getComputedStyle(each);
    if (touchAction !== "auto" && touchAction !== "manipulation") return touchAction;
  }
  return "pan-x pan-y";
}
