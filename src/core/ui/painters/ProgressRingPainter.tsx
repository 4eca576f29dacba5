import { shareOf } from "./plotOf";

interface ProgressRingPainterProps {
  /** From 0 to 1, clockwise from the top. */
  progress: number;
  /** The side length of the square. */
  size: number;
  /** The width of the line. */
  width: number;
  /** The radius to the middle of the line. By default, the ring fills the square. */
  radius?: number;
  /** The colour of the full circle below the progress. */
  track: string;
  /** One colour, or several for a gradient. */
  colours: readonly [string, ...string[]];
  /** Whether the track is dashed. */
  isTicked?: boolean;
  hasGlow?: boolean;
}

/** The number of arcs between two colours. */
const steps = 24;
const ticks = 43;

/** A progress ring, as content of an `svg`. */
export function ProgressRingPainter({
  progress,
  size,
  width,
  radius = (size - width) / 2,
  track,
  colours,
  isTicked,
  hasGlow,
}: ProgressRingPainterProps) {
  const share = shareOf(progress, 1);
  const circle = { cx: size / 2, cy: size / 2, r: radius, fill: "none", strokeWidth: width, pathLength: 1 };
  const arcs = share > 0 && arcsOf(colours, share);
  return (
    <g transform={`rotate(-90 ${size / 2} ${size / 2})`}>
      <circle {...circle} stroke={track} strokeDasharray={isTicked ? 0.5 / ticks : undefined} />
      {arcs &&
        (hasGlow ? [`blur(${0.6 * width}px)`, undefined] : [undefined]).map((filter) => (
          <g key={filter ?? "sharp"} style={{ filter }}>
            {arcs.map(({ start, end, colour }) => (
              <circle
                key={start}
                {...circle}
                stroke={colour}
                strokeLinecap="round"
                strokeDasharray={`${end - start} 1`}
                strokeDashoffset={-start}
              />
            ))}
          </g>
        ))}
    </g>
  );
}

/**
 * SVG has no gradients along a line. So this is a row of short arcs, each over the end of the previous one.
 */
function arcsOf(colours: readonly string[], share: number) {
  if (colours.length === 1) return [{ start: 0, end: share, colour: colours[0] }];
  const count = Math.max(Math.ceil(share * steps * (colours.length - 1)), 1);
  return Array.from({ length: count }, (_, index) => {
    const start = (share * index) / count;
    const place = start * (colours.length - 1);
    const from = Math.floor(place);
    const mixed = `${((place - from) * 100).toFixed(1)}%`;
    return {
      start,
      end: (share * (index + 1)) / count,
      colour: `color-mix(in srgb, ${colours[from + 1]} ${mixed}, ${colours[from]})`,
    };
  });
}
