import { addDays, type Day, weekdayOf } from "../../core/text/days";

export type WeekDayStatus = "completed" | "inProgress" | "missed" | "upcoming" | "reward";

export interface WeekDayItem {
  day: Day;
  /** From 0 for Monday to 6 for Sunday. */
  weekday: number;
  status: WeekDayStatus;
  isToday: boolean;
}

/** Returns the days of this week. `dailyReviews` has the reviews of the last days, and ends with today. */
export function buildWeekStrip(dailyReviews: readonly number[], today: Day): WeekDayItem[] {
  const todaysWeekday = weekdayOf(today);
  return Array.from({ length: 7 }, (_, weekday) => {
    const ahead = weekday - todaysWeekday;
    const hasStudied = ahead <= 0 && (dailyReviews.at(ahead - 1) ?? 0) > 0;
    return {
      day: addDays(today, ahead),
      weekday,
      isToday: ahead === 0,
      status: statusOf({ ahead, hasStudied, weekday }),
    };
  });
}

function statusOf(day: { ahead: number; hasStudied: boolean; weekday: number }): WeekDayStatus {
  if (day.ahead > 0) return day.weekday === 6 ? "reward" : "upcoming";
  if (day.hasStudied) return "completed";
  return day.ahead === 0 ? "inProgress" : "missed";
}
