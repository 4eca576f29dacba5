import { type ReactNode, useEffect, useRef, useState } from "react";
import { ChartTooltip } from "./ChartTooltip";
import { nearestSpot, type Point } from "./nearestSpot";
import { usePicks } from "./usePicks";

/** A data point, with the text that is shown when it is selected. */
export interface Spot extends Point {
  readonly title: string;
  readonly value: string;
}

interface ChartFrameProps {
  /** A sentence that screen readers say instead of the drawing. */
  label: string;
  width: number;
  height: number;
  /** The top of the plot. */
  top?: number;
  spots: readonly Spot[];
  children: ReactNode;
}

/**
 * The common part of all charts. Lengths are in sixteenths of a rem, so that charts grow with the learner's
 * text size. A tap selects the nearest point. A second tap on it, or one outside, clears the selection.
 */
export function ChartFrame({ label, width, height, top, spots, children }: ChartFrameProps) {
  const frame = useRef<SVGSVGElement>(null);
  const [pickedIndex, setPickedIndex] = useState<number>();
  usePicks(frame, {
    onTap: (at) => {
      const nearest = nearestSpot(spots, at);
      setPickedIndex(nearest === pickedIndex ? undefined : nearest);
    },
    onSlide: (at) => setPickedIndex(nearestSpot(spots, at)),
  });

  const hasPicked = pickedIndex !== undefined;
  useEffect(() => {
    if (!hasPicked) return;
    const clearPicked = ({ target }: Event) => {
      if (!frame.current?.contains(target as Node)) setPickedIndex(undefined);
    };
    window.addEventListener("pointerdown", clearPicked);
    return () => window.removeEventListener("pointerdown", clearPicked);
  }, [hasPicked]);

  const spot = hasPicked ? spots[pickedIndex] : undefined;
  return (
    <svg
      ref={frame}
      role="img"
      aria-label={label}
      viewBox={`0 0 ${width} ${height}`}
      className="block shrink-0 select-none"
      style={{ width: `${width / 16}rem`, height: `${height / 16}rem` }}
    >
      {children}
      {spot && <ChartTooltip spot={spot} top={top} frame={frame.current!} />}
    </svg>
  );
}
