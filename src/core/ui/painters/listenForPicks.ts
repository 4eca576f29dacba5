import type { Point } from "./nearestSpot";

/** A finger that rests for so long wants to look at points, not to scroll. */
const restMs = 220;
/** Further than a resting finger trembles. */
const slop = 8;

export interface PickListeners {
  onTap: (at: Point) => void;
  /** Once for each place that the finger passes. */
  onSlide: (at: Point) => void;
}

/**
 * Tells where in a drawing a finger points: with a tap, or while it slides. Sideways it slides at once, unless the
 * drawing scrolls that way; there it first rests for a moment.
 */
export function listenForPicks(drawing: SVGSVGElement, { onTap, onSlide }: PickListeners): () => void {
  let start: Point | undefined;
  let isSliding = false;
  let timer: ReturnType<typeof setTimeout> | undefined;
  const controller = new AbortController();
  const options = { signal: controller.signal, passive: false };
  const on = <Name extends keyof ElementEventMap | keyof HTMLElementEventMap>(
    name: Name,
    listener: (event: HTMLElementEventMap[Name & keyof HTMLElementEventMap]) => void,
  ) => drawing.addEventListener(name, listener as (event: Event) => void, options);

  const slideTo = (at: Point) => {
    isSliding = true;
    onSlide(placeIn(drawing, at));
  };
  const stop = () => {
    clearTimeout(timer);
    start = undefined;
  };

  on("touchstart", ({ touches }) => {
    stop();
    isSliding = false;
    if (touches.length !== 1) return;
    const at = placeOf(touches[0]!);
    start = at;
    timer = setTimeout(() => slideTo(at), restMs);
  });
  on("touchmove", (event) => {
    if (!start) return;
    const at = placeOf(event.touches[0]!);
    const across = Math.abs(at.x - start.x);
    const down = Math.abs(at.y - start.y);
    if (!isSliding) {
      if (Math.max(across, down) < slop) return;
      clearTimeout(timer);
      if (down > across || scrollsSideways(drawing)) return stop();
    }
    // Neither the page nor the strip scrolls along.
    event.preventDefault();
    slideTo(at);
  });
  on("touchend", (event) => {
    stop();
    if (isSliding) event.preventDefault();
  });
  on("touchcancel", stop);
  on("contextmenu", (event) => event.preventDefault());
  on("click", (event) => onTap(placeIn(drawing, placeOf(event))));
  return () => {
    stop();
    controller.abort();
  };
}

const placeOf = ({ clientX, clientY }: { clientX: number; clientY: number }): Point => ({
  x: clientX,
  y: clientY,
});

/** From the window's pixels to the units of the drawing. */
function placeIn(drawing: SVGSVGElement, { x, y }: Point): Point {
  const box = drawing.getBoundingClientRect();
  const { width, height } = drawing.viewBox.baseVal;
  return { x: ((x - box.left) / box.width) * width, y: ((y - box.top) / box.height) * height };
}

function scrollsSideways({ parentElement }: Element): boolean {
  return !!parentElement && parentElement.scrollWidth > parentElement.clientWidth;
}
