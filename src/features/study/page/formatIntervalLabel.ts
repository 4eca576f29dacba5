import type { Text } from "../../../core/text/Text";

const minuteMs = 60_000;

/** Formats the time until a card is due again, short enough for a button. */
export function formatIntervalLabel(intervalMs: number): Text {
  const minutes = Math.floor(intervalMs / minuteMs);
  const hours = Math.floor(minutes / 60);
  const days = Math.floor(hours / 24);
  if (minutes <= 1) return { zh: "<10分", en: "<10 min" };
  if (minutes < 60) return { zh: `${minutes}分钟`, en: `${minutes} min` };
  if (hours < 24) return { zh: `${hours}小时`, en: `${hours} h` };
  if (days < 30) return { zh: `${days}天`, en: `${days} d` };
  if (days < 365) return { zh: `${brief(days / 30, 0.2)}个月`, en: `${brief(days / 30, 0.2)} mo` };
  return { zh: `${brief(days / 365, 0.1)}年`, en: `${brief(days / 365, 0.1)} y` };
}

/** Rounds to an integer, or to one decimal if the value is below 10 and has at least this fraction. */
function brief(value: number, fraction: number): string {
  const tenths = Math.round(value * 10);
  return tenths < 100 && tenths % 10 >= fraction * 10 ? (tenths / 10).toFixed(1) : String(Math.round(value));
}
