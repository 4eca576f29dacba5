import PieIcon from "~icons/material-symbols/pie-chart-outline";
import { useText } from "../../../core/ui/useText";
import { Card } from "../../../core/ui/widgets/Card";
import { inPercent } from "../figures";
import { RingChart } from "../RingChart";
import type { StudyStats } from "../StudyStats";
import { ChartHead } from "./ChartHead";
import { EmptyChart } from "./EmptyChart";
import { texts } from "./texts";

/** The index is a review's `type` in the log. */
const types = [
  { label: texts.learn, colour: "var(--brand)" },
  { label: texts.review, colour: "var(--teal)" },
  { label: texts.relearn, colour: "var(--amber)" },
  { label: texts.filtered, colour: "var(--muted)" },
];

export function ReviewTypeBreakdownCard({ typeBreakdown }: StudyStats) {
  const say = useText();
  return (
    <Card>
      <ChartHead icon={<PieIcon />} title={texts.reviewTypes} />
      {typeBreakdown.every((count) => count === 0) ? (
        <EmptyChart>{say(texts.noReviewTypes)}</EmptyChart>
      ) : (
        <RingChart
          slices={types.map((type, index) => ({ ...type, count: typeBreakdown[index] ?? 0 }))}
          totalLabel={texts.allReviews}
          formatFigure={(count, total) => inPercent(count / total)}
          thickness={14}
        />
      )}
    </Card>
  );
}
