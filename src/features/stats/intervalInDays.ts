/**
 * Some review logs have seconds or milliseconds instead of days. These are recognized by their size, since no
 * interval is 236 years long.
 */
export function intervalInDays(interval: number): number {
  if (interval >= 86_400_000) return Math.floor(interval / 86_400_000);
  return interval >= 86_400 ? Math.floor(interval / 86_400) : interval;
}
