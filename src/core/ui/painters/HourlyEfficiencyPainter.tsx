import { AxisLabels, GridLines } from "./ChartAxes";
import { ChartFrame } from "./ChartFrame";
import { plotOf, shareOf } from "./plotOf";

interface HourlyEfficiencyPainterProps {
  label: string;
  width: number;
  /** A rate from 0 to 1 for each hour of the day. */
  rates: readonly number[];
}

const height = 190;
const between = 2;
const hourText = (hour: number) => `${String(hour).padStart(2, "0")}:00`;

function barLook(rate: number) {
  if (rate <= 0) return { fill: "var(--line)", fillOpacity: 0.5 };
  return { fill: "var(--brand)", fillOpacity: rate > 0.8 ? 1 : rate > 0.5 ? 0.7 : 0.35 };
}

/** A bar for each hour of the day. */
export function HourlyEfficiencyPainter({ label, width, rates }: HourlyEfficiencyPainterProps) {
  const plot = plotOf({ width, height }, { left: 36, top: 10, right: 8, bottom: 24 });
  const barWidth = Math.max((plot.right - plot.left) / 24 - between, 1);
  const spots = Array.from({ length: 24 }, (_, hour) => {
    const rate = shareOf(rates[hour] ?? 0, 1);
    return {
      x: plot.left + 1 + hour * (barWidth + between) + barWidth / 2,
      y: plot.y(rate),
      rate,
      title: hourText(hour),
      value: `${(rate * 100).toFixed(1)}%`,
    };
  });
  return (
    <ChartFrame label={label} width={width} height={height} top={plot.top} spots={spots}>
      <GridLines plot={plot} lines={[0, 0.5, 1].map((share) => ({ share, label: `${share * 100}%` }))} />
      <AxisLabels
        plot={plot}
        frameWidth={width}
        labels={[0, 6, 12, 18, 23].map((hour) => ({ x: spots[hour]!.x, text: hourText(hour) }))}
      />
      {spots.map(({ x, y, rate }) => (
        <rect
          key={x}
          x={x - barWidth / 2}
          y={y}
          width={barWidth}
          height={plot.bottom - y}
          rx={Math.min(3, barWidth / 2)}
          {...barLook(rate)}
        />
      ))}
    </ChartFrame>
  );
}
