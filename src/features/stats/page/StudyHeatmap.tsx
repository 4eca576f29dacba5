import CalendarIcon from "~icons/material-symbols/calendar-month-rounded";
import { ChartFrame } from "../../../core/ui/painters/ChartFrame";
import { MeasuredWidth } from "../../../core/ui/painters/MeasuredWidth";
import { useText } from "../../../core/ui/useText";
import type { StudyOverview } from "../studyOverviewProvider";
import { ChartHead } from "./ChartHead";
import { heatLevelColor, heatmapCells, monthLabels } from "./heatmap";
import { StripToToday } from "./StripToToday";
import { texts } from "./texts";

const gap = 3;
const weeksOnScreen = 16;
const minCellSize = 9;
const weekdayWidth = 24;
const labelSize = 9;

/** One column per week, with Monday at the top. The more reviews on a day, the deeper its colour. */
export function StudyHeatmap({ overview }: { overview: StudyOverview }) {
  const say = useText();
  const cells = heatmapCells(overview);
  const weeks = Math.ceil(cells.length / 7);
  const studiedDays = cells.filter(({ count }) => count > 0).length;
  return (
    <section>
      <ChartHead icon={<CalendarIcon />} title={texts.heatmap} question={texts.chooseHeatmapRange} />
      <MeasuredWidth className="flex">
        {(width) => {
          const visibleWidth = width - weekdayWidth;
          const size = Math.max((visibleWidth + gap) / weeksOnScreen - gap, minCellSize);
          const step = size + gap;
          const totalWidth = Math.max(visibleWidth, weeks * step - gap);
          const height = 7 * step + 16;
          const middleOf = (place: number) => place * step + size / 2;
          // Aligns a short range to the right.
          const xOf = (week: number) => totalWidth - (weeks * step - gap) + middleOf(week);
          const spots = cells.map(({ day, count, week, weekday, emptiness }) => ({
            x: xOf(week),
            y: middleOf(weekday),
            title: day.replaceAll("-", "."),
            value: say(count > 0 ? texts.reviewsOfDay(count) : texts[emptiness]),
          }));
          return (
            <>
              <svg
                aria-hidden
                viewBox={`0 0 ${weekdayWidth} ${height}`}
                className="block shrink-0"
                style={{ width: `${weekdayWidth / 16}rem`, height: `${height / 16}rem` }}
              >
                {[0, 2, 4, 6].map((weekday) => (
                  <text
                    key={weekday}
                    y={middleOf(weekday)}
                    dominantBaseline="central"
                    fontSize={labelSize}
                    fill="var(--muted)"
                  >
                    {say(texts.weekdays(weekday))}
                  </text>
                ))}
              </svg>
              <StripToToday width={totalWidth}>
                <ChartFrame
                  label={say(texts.heatmapLabel(overview.months, studiedDays))}
                  width={totalWidth}
                  height={height}
                  spots={spots}
                >
                  {cells.map(({ day, count }, index) => (
                    <rect
                      key={day}
                      x={spots[index]!.x - size / 2}
                      y={spots[index]!.y - size / 2}
                      width={size}
                      height={size}
                      rx={Math.min(3, size / 4)}
                      {...heatLevelColor(count)}
                      className="transition-[fill,fill-opacity] duration-150"
                    />
                  ))}
                  <rect
                    x={spots.at(-1)!.x - size / 2 + 0.75}
                    y={spots.at(-1)!.y - size / 2 + 0.75}
                    width={size - 1.5}
                    height={size - 1.5}
                    rx={Math.min(2.25, size / 4)}
                    fill="none"
                    stroke="var(--brand-text)"
                    strokeWidth={1.5}
                  />
                  {monthLabels(cells).map(({ week, month }) => (
                    <text
                      key={week}
                      // In the last column, a label such as "12月" would be cut off at the right.
                      {...(week === weeks - 1
                        ? { x: totalWidth, textAnchor: "end" }
                        : { x: xOf(week) - size / 2 })}
                      y={height - 3}
                      fontSize={labelSize}
                      fontWeight={500}
                      fill="var(--muted)"
                    >
                      {say(texts.month(month))}
                    </text>
                  ))}
                </ChartFrame>
              </StripToToday>
            </>
          );
        }}
      </MeasuredWidth>
      <Legend />
    </section>
  );
}

function Legend() {
  const say = useText();
  return (
    <div aria-hidden className="mt-2 flex items-center justify-end gap-1 text-muted text-xs">
      {say(texts.less)}
      {[0, 10, 30, 50, 51].map((count) => {
        const { fill, fillOpacity } = heatLevelColor(count);
        return (
          <span
            key={count}
            className="size-3 rounded-xs"
            style={{ background: fill, opacity: fillOpacity }}
          />
        );
      })}
      {say(texts.more)}
    </div>
  );
}
