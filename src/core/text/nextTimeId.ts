let last = 0;

/** An id in the form of the time in milliseconds. It never comes twice, also not within the same millisecond. */
export function nextTimeId(now: number): string {
  last = Math.max(now, last + 1);
  return String(last);
}
