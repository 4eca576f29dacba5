import { type RefObject, useEffect, useRef } from "react";
import { listenForPicks, type PickListeners } from "./listenForPicks";

/** Listens to touches on a drawing while the component is mounted. */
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
