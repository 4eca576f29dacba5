import ClockIcon from "~icons/material-symbols/schedule-rounded";
import { HourlyEfficiencyPainter } from "../../../core/ui/painters/HourlyEfficiencyPainter";
import { MeasuredWidth } from "../../../core/ui/painters/MeasuredWidth";
import { useText } from "../../../core/ui/useText";
import { Card } from "../../../core/ui/widgets/Card";
import { hourSpan, inPercent, peakHour } from "../figures";
import type { StudyStats } from "../StudyStats";
import { ChartHead } from "./ChartHead";
import { EmptyChart } from "./EmptyChart";
import { texts } from "./texts";

/** The share of remembered cards by hour of the day. */
export function HourlyEfficiencySection({ hourlyRetention }: Pick<StudyStats, "hourlyRetention">) {
  const say = useText();
  const peak = peakHour(hourlyRetention);
  return (
    <Card>
      <ChartHead icon={<ClockIcon />} title={texts.hourlyEfficiency} />
      {peak === undefined ? (
        <EmptyChart>{say(texts.noHourlyData)}</EmptyChart>
      ) : (
        <MeasuredWidth>
          {(width) => (
            <HourlyEfficiencyPainter
              label={say(texts.hourlyEfficiencyLabel(hourSpan(peak), inPercent(hourlyRetention[peak]!)))}
              width={width}
              rates={hourlyRetention}
            />
          )}
        </MeasuredWidth>
      )}
    </Card>
  );
}
