import { GridLines } from "./ChartAxes";
import type { Plot } from "./plotOf";

interface ValueAxisProps {
  width: number;
  /** The plot of the chart beside it. */
  plot: Plot;
  /** The value at the top. */
  max: number;
}

const shares = [0, 0.25, 0.5, 0.75, 1];

/** The value axis of a scrolling chart. It stays at the left. */
export function ValueAxis({ width, plot, max }: ValueAxisProps) {
  const height = plot.bottom + plot.top;
  const numbers = shares.map((share) => Math.trunc(max * share));
  return (
    <svg
      aria-hidden
      viewBox={`0 0 ${width} ${height}`}
      className="block shrink-0"
      style={{ width: `${width / 16}rem`, height: `${height / 16}rem` }}
    >
      <GridLines
        plot={{ ...plot, left: width, right: width }}
        // With a maximum below four, two lines would have the same number.
        lines={shares.map((share, index) => {
          const number = numbers[index]!;
          return numbers.indexOf(number) === index ? { share, label: String(number) } : { share };
        })}
      />
    </svg>
  );
}
