import { dayOf } from "./days";

/** The local time, such as `2024-03-05 09:07:02.013`. Callers cut off what they do not need. */
export function localTime(epochMs: number): string {
  const date = new Date(epochMs);
  const pad = (value: number, length = 2) => String(value).padStart(length, "0");
  const time = `${pad(date.getHours())}:${pad(date.getMinutes())}:${pad(date.getSeconds())}`;
  return `${dayOf(epochMs)} ${time}.${pad(date.getMilliseconds(), 3)}`;
}

/** Converts a time from the server to local time. Texts that are no time stay as they are. */
export function localTimeOf(text: string): string {
  const time = Date.parse(text);
  return Number.isNaN(time) ? text : localTime(time);
}
