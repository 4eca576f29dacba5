import ChartIcon from "~icons/material-symbols/show-chart-rounded";
import { addDays, daysInMonth } from "../../../core/text/days";
import { DailyCountLinePainter, dailyCountPlot } from "../../../core/ui/painters/DailyCountLinePainter";
import { MeasuredWidth } from "../../../core/ui/painters/MeasuredWidth";
import { ValueAxis } from "../../../core/ui/painters/ValueAxis";
import { useText } from "../../../core/ui/useText";
import { lineDays, type StudyOverview } from "../studyOverviewProvider";
import { ChartHead } from "./ChartHead";
import { dailyReviewAxisMax } from "./dailyReviewAxisMax";
import { StripToToday } from "./StripToToday";
import { texts } from "./texts";

const axisWidth = 32;

/** A line chart of the reviews per day. One month fills the screen, and earlier ones are to the left. */
export function DailyReviewsChart({ overview }: { overview: StudyOverview }) {
  const say = useText();
  const { today, months, dailyReviewCounts } = overview;
  const counts = dailyReviewCounts.slice(-lineDays(months, today));
  const max = Math.max(...counts);
  const maxCount = dailyReviewAxisMax(max);
  const days = counts.map((count, index) => ({ day: addDays(today, index + 1 - counts.length), count }));
  return (
    <section>
      <ChartHead icon={<ChartIcon />} title={texts.dailyReviews} />
      <MeasuredWidth className="flex">
        {(width) => {
          const visibleWidth = width - axisWidth;
          const step = Math.max((visibleWidth - 32) / (daysInMonth(today) - 1), 1);
          const totalWidth = Math.max(visibleWidth, step * (days.length - 1) + 32);
          return (
            <>
              <ValueAxis width={axisWidth} plot={dailyCountPlot(axisWidth)} max={maxCount} />
              <StripToToday width={totalWidth}>
                <DailyCountLinePainter
                  label={say(texts.dailyReviewsLabel(months, counts.at(-1) ?? 0, max))}
                  days={days}
                  maxCount={maxCount}
                  step={step}
                  width={totalWidth}
                  shown={visibleWidth}
                />
              </StripToToday>
            </>
          );
        }}
      </MeasuredWidth>
    </section>
  );
}
