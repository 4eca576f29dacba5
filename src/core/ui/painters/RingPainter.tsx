import { useRef } from "react";
import type { Point } from "./nearestSpot";
import { shareOf } from "./plotOf";
import { usePicks } from "./usePicks";

export interface RingSlice {
  readonly count: number;
  readonly colour: string;
}

interface RingPainterProps {
  slices: readonly RingSlice[];
  /** Half the side length, in sixteenths of a rem. */
  radius: number;
  thickness: number;
  /** The distance between two slices. */
  gap?: number;
  /** The selected slice. It is larger, and the others fade. */
  picked?: number;
  /** `slice` is `undefined` for a tap outside the ring. */
  onPick: (slice: number | undefined, how: "tap" | "slide") => void;
}

/** A ring chart, clockwise from the top. */
export function RingPainter({ slices, radius, thickness, gap = 0, picked, onPick }: RingPainterProps) {
  const drawing = useRef<SVGSVGElement>(null);
  const sliceOf = (at: Point) =>
    sliceAt(slices, { x: at.x - radius, y: at.y - radius }, { inner: radius - thickness, outer: radius });
  usePicks(drawing, {
    onTap: (at) => onPick(sliceOf(at), "tap"),
    onSlide: (at) => onPick(sliceOf(at), "slide"),
  });

  const total = totalOf(slices);
  const margin = gap > 0 ? 0.04 * radius : 0;
  let nextStart = 0;
  return (
    <svg
      ref={drawing}
      aria-hidden
      viewBox={`0 0 ${2 * radius} ${2 * radius}`}
      className="block shrink-0 select-none"
      style={{ width: `${radius / 8}rem`, height: `${radius / 8}rem` }}
    >
      <Arc radius={radius} outer={radius} thickness={total > 0 ? thickness : radius} colour="var(--raised)" />
      {slices.map(({ count, colour }, index) => {
        const start = nextStart;
        const share = shareOf(count, total);
        nextStart += share;
        const outer = index === picked ? radius : radius - margin;
        const drawnShare = share - gap / outer / (2 * Math.PI);
        if (drawnShare <= 0) return null;
        return (
          <Arc
            key={index}
            radius={radius}
            outer={outer}
            thickness={thickness - (radius - outer)}
            colour={colour}
            start={start}
            share={drawnShare}
            opacity={picked === undefined || index === picked ? 1 : 0.35}
          />
        );
      })}
    </svg>
  );
}

interface ArcProps {
  radius: number;
  outer: number;
  thickness: number;
  colour: string;
  start?: number;
  share?: number;
  opacity?: number;
}

function Arc({ radius, outer, thickness, colour, start = 0, share = 1, opacity }: ArcProps) {
  return (
    <circle
      cx={radius}
      cy={radius}
      r={outer - thickness / 2}
      fill="none"
      stroke={colour}
      strokeWidth={thickness}
      strokeOpacity={opacity}
      pathLength={1}
      strokeDasharray={share < 1 ? `${share} 1` : undefined}
      transform={`rotate(${start * 360 - 90} ${radius} ${radius})`}
      className="transition-[stroke-opacity] duration-150"
    />
  );
}

const totalOf = (slices: readonly RingSlice[]) => slices.reduce((sum, { count }) => sum + count, 0);

/**
 * The slice at a point, whose coordinates are relative to the centre. Gaps belong to the slices beside them.
 */
export function sliceAt(
  slices: readonly RingSlice[],
  { x, y }: Point,
  { inner, outer }: { inner: number; outer: number },
): number | undefined {
  const distance = Math.hypot(x, y);
  if (distance < inner || distance > outer) return undefined;
  const turn = (Math.atan2(y, x) / (2 * Math.PI) + 1.25) % 1;
  const total = totalOf(slices);
  let end = 0;
  const found = slices.findIndex(({ count }) => {
    end += shareOf(count, total);
    return count > 0 && turn < end;
  });
  return found < 0 ? undefined : found;
}
