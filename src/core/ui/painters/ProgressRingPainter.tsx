import { shareOf } from "./plotOf";

interface ProgressRingPainterProps {
  /** From 0 to 1, clockwise from the top. */
  progress: number;
  /** The side of its square. */
  size: number;
  /** Of the line. */
  width: number;
  /** Of the line's middle; it goes to the edge otherwise. */
  radius?: number;
  /** The whole circle, under the progress. */
  track: string;
  /** One colour, or several that pass into each other. */
  colours: readonly [string, ...string[]];
  /** The track is a row of short strokes. */
  isTicked?: boolean;
  hasGlow?: boolean;
}

/** Between two colours. */
const steps = 24;
const ticks = 43;

/** A ring that fills, as the content of an `svg`. */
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

/** A line has one colour, so a gradient is a row of short ones, each over the end of the one before. */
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
