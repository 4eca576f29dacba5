import CheckIcon from "~icons/material-symbols/check-rounded";
import GiftIcon from "~icons/material-symbols/featured-seasonal-and-gifts-rounded";
import TaskIcon from "~icons/material-symbols/task-alt-rounded";
import type { Day } from "../../core/text/days";
import { AppToast } from "../../core/ui/AppToast";
import { classes } from "../../core/ui/classes";
import { useText } from "../../core/ui/useText";
import { Card } from "../../core/ui/widgets/Card";
import { buildWeekStrip, type WeekDayItem, type WeekDayStatus } from "./buildWeekStrip";
import { SectionHead } from "./SectionHead";
import { SectionLink } from "./SectionLink";
import { texts } from "./texts";

interface WeekStripProps {
  /** Reviews per day. The last day is today. */
  dailyReviews: readonly number[];
  today: Day;
  onOpenStatistics: () => void;
}

export function WeekStrip({ dailyReviews, today, onOpenStatistics }: WeekStripProps) {
  const say = useText();
  const week = buildWeekStrip(dailyReviews, today);
  const completed = week.filter(({ status }) => status === "completed").length;
  return (
    <Card className="px-3 pt-3 pb-3.5">
      <SectionHead icon={<TaskIcon />} title={say(texts.thisWeek)}>
        <SectionLink onTap={onOpenStatistics}>{say(texts.weekGoal(completed))}</SectionLink>
      </SectionHead>
      <ul className="mt-2.5 grid grid-cols-7">
        {week.map((item) => (
          <WeekDay key={item.day} {...item} />
        ))}
      </ul>
    </Card>
  );
}

const meanings = {
  completed: texts.dayCompleted,
  inProgress: texts.dayInProgress,
  missed: texts.dayMissed,
  upcoming: texts.dayUpcoming,
  reward: texts.weekGift,
} as const satisfies Record<WeekDayStatus, unknown>;

const looks: Record<WeekDayStatus, string> = {
  completed: "bg-success-soft text-success text-lg",
  inProgress: "bg-brand font-bold text-on-brand text-xs ring-3 ring-brand/20",
  missed: "bg-raised",
  upcoming: "bg-raised",
  reward: "bg-warning-soft text-base text-warning",
};

const mark = "flex size-[min(2rem,9.5vw)] items-center justify-center rounded-full";

function WeekDay({ weekday, status, isToday }: WeekDayItem) {
  const say = useText();
  return (
    <li className="flex min-w-0 flex-col items-center gap-1.5">
      <span
        className={classes(
          "text-[clamp(12px,0.75rem,3.75vw)]",
          isToday ? "font-bold text-brand" : "font-medium text-muted",
        )}
      >
        {say(isToday ? texts.today : texts.weekdays(weekday))}
      </span>
      {status === "reward" ? (
        <button
          type="button"
          aria-label={say(texts.weekGift)}
          onClick={() => AppToast.info(texts.weekGift)}
          // `after:` makes the touch target large enough for a finger, without moving the other days.
          className={classes("relative after:absolute after:-inset-1.5", mark, looks.reward)}
        >
          <GiftIcon />
        </button>
      ) : (
        <span role="img" aria-label={say(meanings[status])} className={classes(mark, looks[status])}>
          <DayMark status={status} />
        </span>
      )}
    </li>
  );
}

function DayMark({ status }: { status: WeekDayStatus }) {
  const say = useText();
  switch (status) {
    case "completed":
      return <CheckIcon />;
    case "inProgress":
      return say(texts.now);
    default:
      return <span className="size-1 rounded-full bg-muted/60" />;
  }
}
