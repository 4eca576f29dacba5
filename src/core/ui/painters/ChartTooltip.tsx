import type { Spot } from "./ChartFrame";
import { textWidth } from "./textWidth";

const titleSize = 10;
const valueSize = 13;
const lineHeight = 1.2;
const boxHeight = (titleSize + valueSize) * lineHeight + 8;

interface ChartTooltipProps {
  spot: Spot;
  /** The top of the plot. Without it, there is no vertical line. */
  top?: number;
  frame: SVGSVGElement;
}

/**
 * Marks the selected point with a vertical line and a halo. Its text is above it or, without space, below.
 */
export function ChartTooltip({ spot: { x, y, title, value }, top, frame }: ChartTooltipProps) {
  const width = Math.max(textWidth(title, titleSize), textWidth(value, valueSize)) + 12;
  const above = y - 8 - boxHeight;
  const boxTop = above < (top ?? 0) ? y + 8 : above;
  // Near the edges, the text moves inwards, so that all of it is visible.
  const view = partInView(frame);
  const left = Math.max(Math.min(x - width / 2, view.right - width - 1), view.left + 1);
  return (
    <g className="pointer-events-none" textAnchor="middle">
      {top !== undefined && (
        <line x1={x} x2={x} y1={top} y2={y} stroke="var(--brand)" strokeOpacity={0.6} strokeDasharray="4 3" />
      )}
      <circle cx={x} cy={y} r={7} fill="var(--brand)" fillOpacity={0.2} />
      <circle cx={x} cy={y} r={4.5} fill="var(--surface)" />
      <circle cx={x} cy={y} r={2.5} fill="var(--brand)" />
      <rect
        x={left}
        y={boxTop}
        width={width}
        height={boxHeight}
        rx={6}
        fill="var(--surface)"
        stroke="var(--line)"
      />
      <text x={left + width / 2} y={boxTop + 4 + titleSize} fontSize={titleSize} fill="var(--muted)">
        {title}
      </text>
      <text
        x={left + width / 2}
        y={boxTop + 4 + titleSize * lineHeight + valueSize}
        fontSize={valueSize}
        fontWeight={700}
        fill="var(--ink)"
      >
        {value}
      </text>
    </g>
  );
}

/** The visible part of a chart in its scrolling container. */
function partInView(frame: SVGSVGElement): { left: number; right: number } {
  const chart = frame.getBoundingClientRect();
  const strip = frame.parentElement!.getBoundingClientRect();
  const scale = frame.viewBox.baseVal.width / chart.width;
  return {
    left: Math.max(strip.left - chart.left, 0) * scale,
    right: (Math.min(strip.right, chart.right) - chart.left) * scale,
  };
}
