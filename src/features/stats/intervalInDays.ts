/** Some review logs hold seconds or milliseconds where days belong; no card waits for 236 years. */
export function intervalInDays(interval: number): number {
  if (interval >= 86_400_000) return Math.floor(interval / 86_400_000);
  return interval >= 86_400 ? Math.floor(interval / 86_400) : interval;
}
