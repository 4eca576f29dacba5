import CalendarIcon from "~icons/material-symbols/calendar-month-rounded";
import MindIcon from "~icons/material-symbols/psychology-rounded";
import ClockIcon from "~icons/material-symbols/schedule-rounded";
import CardsIcon from "~icons/material-symbols/style-outline";
import { useText } from "../../../core/ui/useText";
import { FigureGrid, FigureTile } from "../FigureTile";
import { inPercent, minutesBelowAnHour, noFigure } from "../figures";
import type { StudyTotals } from "../statsJobs";
import { activeDaysWindow, type StudyOverview } from "../studyOverviewProvider";
import { texts } from "./texts";

interface SummaryFiguresGridProps {
  overview: StudyOverview;
  /** Loaded later than `overview`, since they are computed from the whole review log. */
  totals?: StudyTotals;
}

export function SummaryFiguresGrid({ overview, totals }: SummaryFiguresGridProps) {
  const say = useText();
  const hours = totals?.totalStudyHours;
  const minutes = hours === undefined ? undefined : minutesBelowAnHour(hours);
  return (
    <FigureGrid>
      <FigureTile
        icon={<MindIcon />}
        look="bg-brand-soft text-brand"
        label={say(texts.goodAnswerRate)}
        meaning={say(texts.goodAnswersCount)}
      >
        {totals?.goodAnswerRate === undefined ? noFigure : inPercent(totals.goodAnswerRate, 0)}
      </FigureTile>
      <FigureTile icon={<CardsIcon />} look="bg-teal-soft text-teal" label={say(texts.totalCards)}>
        {overview.totalCardsCount}
      </FigureTile>
      <FigureTile
        icon={<ClockIcon />}
        look="bg-warning-soft text-warning"
        label={say(texts.totalStudyTime)}
        unit={minutes === undefined ? undefined : say(texts.minutes)}
      >
        {minutes ?? (hours === undefined ? noFigure : `${hours.toFixed(1)}h`)}
      </FigureTile>
      <FigureTile
        icon={<CalendarIcon />}
        look="bg-danger-soft text-danger"
        label={say(texts.activeDays)}
        unit={say(texts.ofLastDays(activeDaysWindow))}
      >
        {overview.activeDays}
      </FigureTile>
    </FigureGrid>
  );
}
