import { type RefObject, useEffect, useRef, useState } from "react";
import { entryAt, isInMenuZone } from "./fanGeometry";

interface FanFingerOptions {
  isOpen: boolean;
  /** The bar's box. Pointer positions are relative to it. */
  box: RefObject<HTMLElement | null>;
  /** The rotating disc under the entries. */
  disc: RefObject<HTMLElement | null>;
  count: number;
  onSelect: (index: number) => void;
}

/**
 * Lets the learner slide a finger over the fan menu, and selects the entry where it is lifted. Returns the
 * entry under the finger.
 */
export function useFanFinger({ isOpen, box, disc, count, onSelect }: FanFingerOptions): number | undefined {
  const [selected, setSelected] = useState<number>();
  const latest = useRef({ selected, count, onSelect });
  latest.current = { selected, count, onSelect };
  useEffect(() => {
    if (!isOpen) return;
    const pointAt = (event: PointerEvent) => {
      const area = box.current?.getBoundingClientRect();
      return {
        x: event.clientX - (area?.left ?? 0) - (area?.width ?? 0) / 2,
        y: event.clientY - (area?.top ?? 0),
      };
    };
    const wordAt = ({ clientX, clientY }: PointerEvent) =>
      document.elementFromPoint(clientX, clientY)?.closest<HTMLElement>("[data-entry]")?.dataset.entry;
    const follow = (event: PointerEvent) => {
      const word = wordAt(event);
      setSelected(word ? Number(word) : entryAt(pointAt(event), latest.current.count, turnOf(disc.current)));
    };
    const down = (event: PointerEvent) => {
      if (isInMenuZone(pointAt(event)) || wordAt(event)) follow(event);
    };
    const up = () => {
      if (latest.current.selected !== undefined) latest.current.onSelect(latest.current.selected);
    };
    window.addEventListener("pointerdown", down);
    window.addEventListener("pointermove", follow);
    window.addEventListener("pointerup", up);
    return () => {
      window.removeEventListener("pointerdown", down);
      window.removeEventListener("pointermove", follow);
      window.removeEventListener("pointerup", up);
      setSelected(undefined);
    };
  }, [isOpen, box, disc]);
  return isOpen ? selected : undefined;
}

/** The current rotation of an element, also during a transition. Clockwise, in radians. */
function turnOf(element: Element | null): number {
  if (!element) return 0;
  const { a, b } = new DOMMatrix(getComputedStyle(element).transform);
  return Math.atan2(b, a);
}
