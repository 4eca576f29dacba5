import { dayOf } from "./days";

/** `2024-03-05 09:07:02.013`, by the clock of this device. Cut off what is too exact. */
export function localTime(epochMs: number): string {
  const date = new Date(epochMs);
  const pad = (value: number, length = 2) => String(value).padStart(length, "0");
  const time = `${pad(date.getHours())}:${pad(date.getMinutes())}:${pad(date.getSeconds())}`;
  return `${dayOf(epochMs)} ${time}.${pad(date.getMilliseconds(), 3)}`;
}

/** The same of what a server says. Words that are no time stay as they are. */
export function localTimeOf(text: string): string {
  const time = Date.parse(text);
  return Number.isNaN(time) ? text : localTime(time);
}
