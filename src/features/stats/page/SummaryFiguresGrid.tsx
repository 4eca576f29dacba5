import type { ReactNode } from "react";
import CalendarIcon from "~icons/material-symbols/calendar-month-rounded";
import MindIcon from "~icons/material-symbols/psychology-rounded";
import ClockIcon from "~icons/material-symbols/schedule-rounded";
import CardsIcon from "~icons/material-symbols/style-outline";
import { useText } from "../../../core/ui/useText";
import { Card } from "../../../core/ui/widgets/Card";
import type { StudyTotals } from "../statsJobs";
import { activeDaysWindow, type StudyOverview } from "../studyOverviewProvider";
import { inPercent, unknown } from "./figures";
import { texts } from "./texts";

interface SummaryFiguresGridProps {
  overview: StudyOverview;
  /** They take longer: the whole review log is added up for them. */
  totals?: StudyTotals;
}

export function SummaryFiguresGrid({ overview, totals }: SummaryFiguresGridProps) {
  const say = useText();
  return (
    <dl className="@container grid grid-cols-2 gap-3">
      <FigureTile icon={<MindIcon />} look="bg-brand-soft text-brand" label={say(texts.masteryRate)}>
        {totals?.masteryRate === undefined ? unknown : inPercent(totals.masteryRate, 0)}
      </FigureTile>
      <FigureTile icon={<CardsIcon />} look="bg-teal-soft text-teal" label={say(texts.totalCards)}>
        {overview.totalCardsCount}
      </FigureTile>
      <FigureTile icon={<ClockIcon />} look="bg-warning-soft text-warning" label={say(texts.totalStudyTime)}>
        {totals ? `${totals.totalStudyHours.toFixed(1)}h` : unknown}
      </FigureTile>
      <FigureTile
        icon={<CalendarIcon />}
        look="bg-danger-soft text-danger"
        label={say(texts.activeDays)}
        detail={say(texts.ofLastDays(activeDaysWindow))}
      >
        {overview.activeDays}
      </FigureTile>
    </dl>
  );
}

interface FigureTileProps {
  icon: ReactNode;
  look: string;
  label: string;
  detail?: string;
  children: ReactNode;
}

function FigureTile({ icon, look, label, detail, children }: FigureTileProps) {
  return (
    <Card className="flex min-w-0 flex-col justify-between gap-3 p-3.5">
      <dt className="flex items-start justify-between gap-1 text-muted text-sm">
        <span className="min-w-0">{label}</span>
        <span
          aria-hidden
          className={`@max-[16rem]:hidden flex size-7 shrink-0 items-center justify-center rounded-lg text-base ${look}`}
        >
          {icon}
        </span>
      </dt>
      <dd className="font-black text-2xl tabular-nums">
        {children} {detail && <span className="font-medium text-muted text-xs">{detail}</span>}
      </dd>
    </Card>
  );
}
