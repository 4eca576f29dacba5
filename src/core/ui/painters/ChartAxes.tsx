import type { Plot } from "./plotOf";
import { type AxisLabel, labelSize, thinLabels } from "./thinLabels";

interface GridLinesProps {
  plot: Plot;
  /** Shares of the plot's height, from below. */
  lines: readonly { share: number; label?: string }[];
}

export function GridLines({ plot, lines }: GridLinesProps) {
  return lines.map(({ share, label }) => (
    <g key={share}>
      <line x1={plot.left} x2={plot.right} y1={plot.y(share)} y2={plot.y(share)} stroke="var(--line)" />
      {label && (
        <text
          x={plot.left - 6}
          y={plot.y(share)}
          dominantBaseline="central"
          textAnchor="end"
          fontSize={labelSize}
          fill="var(--muted)"
        >
          {label}
        </text>
      )}
    </g>
  ));
}

interface AxisLabelsProps {
  plot: Plot;
  labels: readonly AxisLabel[];
  frameWidth: number;
  cut?: number;
}

/** The labels below the plot, as many as fit. */
export function AxisLabels({ plot, labels, frameWidth, cut }: AxisLabelsProps) {
  return thinLabels(labels, frameWidth, cut).map(({ x, text, isStrong }) => (
    <text
      key={x}
      x={x}
      y={plot.bottom + 7 + labelSize}
      textAnchor="middle"
      fontSize={labelSize}
      fontWeight={isStrong ? 700 : 500}
      fill={isStrong ? "var(--brand-text)" : "var(--muted)"}
    >
      {text}
    </text>
  ));
}

/** A line along the path, with a gradient down to the axis. */
export function LineWithArea({ plot, path, ends }: { plot: Plot; path: string; ends: [number, number] }) {
  return (
    <>
      <linearGradient
        id="chart-area"
        gradientUnits="userSpaceOnUse"
        x1={0}
        x2={0}
        y1={plot.top}
        y2={plot.bottom}
      >
        <stop stopColor="var(--brand)" stopOpacity={0.2} />
        <stop offset={1} stopColor="var(--brand)" stopOpacity={0} />
      </linearGradient>
      <path d={`${path}L${ends[1]} ${plot.bottom}L${ends[0]} ${plot.bottom}Z`} fill="url(#chart-area)" />
      <path d={path} fill="none" stroke="var(--brand)" strokeWidth={2.5} strokeLinecap="round" />
    </>
  );
}
