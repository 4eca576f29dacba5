import { AxisLabels, GridLines, LineWithArea } from "./ChartAxes";
import { ChartFrame } from "./ChartFrame";
import { plotOf, shareOf } from "./plotOf";

interface RetentionCurvePainterProps {
  label: string;
  width: number;
  /** How much was remembered after each number of days, from 0 to 1. */
  points: readonly { days: number; retentionRate: number; title: string }[];
  /** The last day on the axis. */
  maxDay: number;
}

const height = 200;
const quarters = [0, 0.25, 0.5, 0.75, 1];
const inPercent = (rate: number) => `${(rate * 100).toFixed(1)}%`;

/** The forgetting curve. */
export function RetentionCurvePainter({ label, width, points, maxDay }: RetentionCurvePainterProps) {
  const plot = plotOf({ width, height }, { left: 36, top: 10, right: 12, bottom: 24 });
  const spots = points
    .toSorted((a, b) => a.days - b.days)
    .map(({ days, retentionRate, title }) => ({
      x: plot.x(shareOf(days, maxDay)),
      y: plot.y(shareOf(retentionRate, 1)),
      title,
      value: inPercent(retentionRate),
    }));
  return (
    <ChartFrame label={label} width={width} height={height} top={plot.top} spots={spots}>
      <GridLines plot={plot} lines={quarters.map((share) => ({ share, label: `${share * 100}%` }))} />
      <AxisLabels
        plot={plot}
        frameWidth={width}
        labels={quarters.map((share) => ({ x: plot.x(share), text: `${Math.round(maxDay * share)}d` }))}
      />
      {spots.length > 0 && (
        <LineWithArea
          plot={plot}
          path={`M${spots.map(({ x, y }) => `${x} ${y}`).join("L")}`}
          ends={[spots[0]!.x, spots.at(-1)!.x]}
        />
      )}
      {spots.map(({ x, y }) => (
        <g key={x}>
          <circle cx={x} cy={y} r={4.5} fill="var(--brand)" />
          <circle cx={x} cy={y} r={2} fill="var(--surface)" />
        </g>
      ))}
    </ChartFrame>
  );
}
