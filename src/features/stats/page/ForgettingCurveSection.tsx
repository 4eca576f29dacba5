import ChartIcon from "~icons/material-symbols/show-chart-rounded";
import { MeasuredWidth } from "../../../core/ui/painters/MeasuredWidth";
import { RetentionCurvePainter } from "../../../core/ui/painters/RetentionCurvePainter";
import { useText } from "../../../core/ui/useText";
import { Card } from "../../../core/ui/widgets/Card";
import { inPercent } from "../figures";
import type { ForgettingCurvePoint } from "../StudyStats";
import type { RangeStats } from "../studyStatsProvider";
import { ChartHead } from "./ChartHead";
import { EmptyChart } from "./EmptyChart";
import { texts } from "./texts";

/** The share of remembered cards by the length of their interval. */
export function ForgettingCurveSection({
  months,
  forgettingCurvePoints,
}: Pick<RangeStats, "months" | "forgettingCurvePoints">) {
  const say = useText();
  const maxDay = months * 30;
  const points = forgettingCurvePoints.filter(({ days }) => days <= maxDay);
  const [first] = points;
  const last = points.at(-1);
  return (
    <Card>
      <ChartHead icon={<ChartIcon />} title={texts.forgettingCurve} />
      {first && last ? (
        <MeasuredWidth>
          {(width) => (
            <RetentionCurvePainter
              label={say(texts.forgettingCurveLabel(inWords(first), inWords(last)))}
              width={width}
              maxDay={maxDay}
              points={points.map((point) => ({
                ...point,
                title: say(texts.interval(point.days, point.count)),
              }))}
            />
          )}
        </MeasuredWidth>
      ) : (
        <EmptyChart>{say(texts.noForgettingData)}</EmptyChart>
      )}
    </Card>
  );
}

const inWords = ({ days, retentionRate }: ForgettingCurvePoint) => ({
  days,
  rate: inPercent(retentionRate),
});
