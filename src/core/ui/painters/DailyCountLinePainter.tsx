import { type Day, dayNumbers } from "../../text/days";
import { AxisLabels, GridLines, LineWithArea } from "./ChartAxes";
import { ChartFrame, type Spot } from "./ChartFrame";
import { plotOf, shareOf } from "./plotOf";
import type { AxisLabel } from "./thinLabels";

interface DailyCountLinePainterProps {
  label: string;
  /** Oldest first. */
  days: readonly { day: Day; count: number }[];
  /** The value at the top of the plot. */
  maxCount: number;
  /** The distance between two days. */
  step: number;
  width: number;
  /** The width that is visible at first, at the right end. */
  shown: number;
}

const height = 196;

export const dailyCountPlot = (width: number) =>
  plotOf({ width, height }, { left: 16, top: 20, right: 16, bottom: 32 });

/** The number of reviews per day. */
export function DailyCountLinePainter({
  label,
  days,
  maxCount,
  step,
  width,
  shown,
}: DailyCountLinePainterProps) {
  const plot = dailyCountPlot(width);
  const spots = days.map(({ day, count }, index) => ({
    x: plot.left + index * step,
    y: plot.y(shareOf(count, maxCount)),
    title: monthAndDay(day),
    value: String(count),
  }));
  return (
    <ChartFrame label={label} width={width} height={height} top={plot.top} spots={spots}>
      <GridLines
        plot={{ ...plot, left: 0, right: width }}
        lines={[0, 0.25, 0.5, 0.75, 1].map((share) => ({ share }))}
      />
      {spots.length > 0 && (
        <LineWithArea plot={plot} path={smoothPath(spots)} ends={[spots[0]!.x, spots.at(-1)!.x]} />
      )}
      <AxisLabels
        plot={plot}
        frameWidth={width}
        cut={width - shown}
        labels={dayLabels(days, { left: plot.left, step })}
      />
    </ChartFrame>
  );
}

const monthAndDay = (day: Day) => {
  const { month, date } = dayNumbers(day);
  return `${month}/${date}`;
};

/** A smooth curve, which is horizontal at each point. */
function smoothPath(spots: readonly Spot[]): string {
  return spots
    .map(({ x, y }, index) => {
      const previous = spots[index - 1];
      if (!previous) return `M${x} ${y}`;
      const middle = (previous.x + x) / 2;
      return `C${middle} ${previous.y} ${middle} ${y} ${x} ${y}`;
    })
    .join("");
}

/** Labels for the first day, the last day and each first of a month, and for as many others as may fit. */
export function dayLabels(
  days: readonly { day: Day }[],
  { left, step }: { left: number; step: number },
): AxisLabel[] {
  const stride = step > 0 && step < 20 ? Math.ceil(20 / step) : 1;
  return days.flatMap(({ day }, index) => {
    const { date } = dayNumbers(day);
    const isMonthStart = date === 1;
    const isFixed = isMonthStart || index === 0 || index === days.length - 1;
    if (!isFixed && index % stride !== 0) return [];
    const text = isMonthStart ? monthAndDay(day) : String(date);
    return [{ x: left + index * step, text, isFixed, isStrong: isMonthStart }];
  });
}
