import type { Text } from "../../../core/text/Text";
import { cardTexts } from "../cards/cardTexts";

const minute = 60_000;
const hour = 60 * minute;
const day = 24 * hour;

/** Returns how long ago `time` was, such as "3 days ago". */
export function relativeTimeLabel(time: number, now: number): Text {
  const elapsed = now - time;
  const days = Math.floor(elapsed / day);
  if (days > 365) return cardTexts.yearsAgo(Math.floor(days / 365));
  if (days > 30) return cardTexts.monthsAgo(Math.floor(days / 30));
  if (days > 0) return cardTexts.daysAgo(days);
  if (elapsed >= hour) return cardTexts.hoursAgo(Math.floor(elapsed / hour));
  return elapsed < minute ? cardTexts.justNow : cardTexts.minutesAgo(Math.floor(elapsed / minute));
}
