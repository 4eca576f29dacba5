let last = 0;

/** An id made of the time in milliseconds. Unique while the app runs, even within one millisecond. */
export function nextTimeId(now: number): string {
  last = Math.max(now, last + 1);
  return String(last);
}
