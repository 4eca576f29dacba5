import type { Point } from "./nearestSpot";

/** A finger that rests for this long selects points instead of scrolling. */
const restMs = 220;
/** In pixels. A finger that moves further is not resting. */
const slop = 8;

export interface PickListeners {
  onTap: (at: Point) => void;
  /** Called for each position of the sliding finger. */
  onSlide: (at: Point) => void;
}

/**
 * Reports where a finger points in a drawing, by a tap or while it slides. Sliding starts with a horizontal
 * movement or, if the drawing scrolls horizontally, after a short rest.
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
    // Keeps the page and the chart from scrolling.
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

/** Converts window coordinates to those of the drawing. */
function placeIn(drawing: SVGSVGElement, { x, y }: Point): Point {
  const box = drawing.getBoundingClientRect();
  const { width, height } = drawing.viewBox.baseVal;
  return { x: ((x - box.left) / box.width) * width, y: ((y - box.top) / box.height) * height };
}

function scrollsSideways({ parentElement }: Element): boolean {
  return !!parentElement && parentElement.scrollWidth > parentElement.clientWidth;
}
