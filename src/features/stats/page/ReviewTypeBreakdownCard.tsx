import { useState } from "react";
import PieIcon from "~icons/material-symbols/pie-chart-outline";
import { RingPainter } from "../../../core/ui/painters/RingPainter";
import { useText } from "../../../core/ui/useText";
import { Card } from "../../../core/ui/widgets/Card";
import type { StudyStats } from "../StudyStats";
import { ChartHead } from "./ChartHead";
import { EmptyChart } from "./EmptyChart";
import { inPercent } from "./figures";
import { texts } from "./texts";

/** In the order of the review log's types. */
const types = [
  { label: texts.learn, colour: "var(--brand)" },
  { label: texts.review, colour: "var(--teal)" },
  { label: texts.relearn, colour: "var(--amber)" },
  { label: texts.filtered, colour: "var(--muted)" },
];

/** What the reviews were: first steps, repetitions, or cards that had been forgotten. */
export function ReviewTypeBreakdownCard({ typeBreakdown }: StudyStats) {
  const say = useText();
  const [picked, setPicked] = useState<number>();
  const total = typeBreakdown.reduce((sum, count) => sum + count, 0);
  const slices = types.map((type, index) => ({ ...type, count: typeBreakdown[index] ?? 0 }));
  const shown = picked === undefined ? undefined : slices[picked];
  return (
    <Card>
      <ChartHead icon={<PieIcon />} title={texts.reviewTypes} />
      {total === 0 ? (
        <EmptyChart>{say(texts.noReviewTypes)}</EmptyChart>
      ) : (
        <div className="flex flex-wrap items-center justify-center gap-x-6 gap-y-3">
          <div className="relative">
            <RingPainter
              slices={slices}
              radius={60}
              thickness={14}
              picked={picked}
              onPick={(slice, how) => setPicked(how === "tap" && slice === picked ? undefined : slice)}
            />
            <p className="pointer-events-none absolute inset-0 flex flex-col items-center justify-center">
              <span className="font-black text-xl tabular-nums">{shown?.count ?? total}</span>
              <span className="text-muted text-xs">{say(shown?.label ?? texts.allReviews)}</span>
            </p>
          </div>
          <ul className="flex min-w-32 flex-1 flex-col gap-2 text-sm">
            {slices.map(({ label, colour, count }) => (
              <li key={label.en} className="flex items-center gap-2">
                <span className="size-2.5 shrink-0 rounded-full" style={{ background: colour }} />
                <span className="min-w-0 flex-1">{say(label)}</span>
                <span className="font-semibold tabular-nums">{inPercent(count / total)}</span>
              </li>
            ))}
          </ul>
        </div>
      )}
    </Card>
  );
}
