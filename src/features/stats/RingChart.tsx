import { useState } from "react";
import type { Text } from "../../core/text/Text";
import { RingPainter } from "../../core/ui/painters/RingPainter";
import { useText } from "../../core/ui/useText";
import { inPercent } from "./figures";

interface RingChartProps {
  slices: readonly { label: Text; colour: string; count: number }[];
  /** The label for the sum of all slices. */
  totalLabel: Text;
  /** Formats the figure beside a slice's label. */
  formatFigure: (count: number, total: number) => string;
  thickness: number;
  gap?: number;
}

/** A ring chart with a legend. A tap on a slice or its label shows the count and share in the middle. */
export function RingChart({ slices, totalLabel, formatFigure, thickness, gap }: RingChartProps) {
  const say = useText();
  const [pickedIndex, setPickedIndex] = useState<number>();
  const toggle = (slice: number | undefined) => setPickedIndex(slice === pickedIndex ? undefined : slice);
  const total = slices.reduce((sum, { count }) => sum + count, 0);
  const pickedSlice = pickedIndex === undefined ? undefined : slices[pickedIndex];
  return (
    <div className="flex flex-wrap items-center justify-center gap-x-5 gap-y-3">
      <div className="relative">
        <RingPainter
          slices={slices}
          radius={60}
          thickness={thickness}
          gap={gap}
          picked={pickedIndex}
          onPick={(slice, how) => (how === "tap" ? toggle(slice) : setPickedIndex(slice))}
        />
        <p className="pointer-events-none absolute inset-0 flex flex-col items-center justify-center text-center">
          <span className="font-black text-xl tabular-nums">{pickedSlice?.count ?? total}</span>
          <span className="max-w-18 text-muted text-xs leading-tight tabular-nums">
            {say(pickedSlice?.label ?? totalLabel)} {pickedSlice && inPercent(pickedSlice.count / total)}
          </span>
        </p>
      </div>
      <ul className="flex min-w-34 flex-1 flex-col text-sm">
        {slices.map(({ label, colour, count }, index) => (
          <li key={label.en}>
            <button
              type="button"
              aria-pressed={index === pickedIndex}
              onClick={() => toggle(index)}
              className="flex min-h-9 w-full items-center gap-2 text-left aria-pressed:font-bold"
            >
              <span className="size-2.5 shrink-0 rounded-full" style={{ background: colour }} />
              <span className="min-w-0 flex-1">{say(label)}</span>
              <span className="font-semibold tabular-nums">{formatFigure(count, total)}</span>
            </button>
          </li>
        ))}
      </ul>
    </div>
  );
}
