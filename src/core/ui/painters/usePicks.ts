import { type RefObject, useEffect, useRef } from "react";
import { listenForPicks, type PickListeners } from "./listenForPicks";

/** Listens to fingers on a drawing for as long as it is there. */
export function usePicks(drawing: RefObject<SVGSVGElement | null>, listeners: PickListeners) {
  const latest = useRef(listeners);
  latest.current = listeners;
  useEffect(
    () =>
      listenForPicks(drawing.current!, {
        onTap: (at) => latest.current.onTap(at),
        onSlide: (at) => latest.current.onSlide(at),
      }),
    [drawing],
  );
}
