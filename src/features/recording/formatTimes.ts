const twoDigits = (value: number) => String(Math.floor(value)).padStart(2, "0");

/** Milliseconds as "02:05"; whole hours are not shown. */
export function formatDurationMmSs(ms: number): string {
  const seconds = Math.floor(ms / 1000);
  return `${twoDigits((seconds / 60) % 60)}:${twoDigits(seconds % 60)}`;
}

/** Seconds as "01:05.4". */
export function formatTrimTime(seconds: number): string {
  // In tenths first: 59.96 s are a minute, not "00:60.0".
  const tenths = Math.round(seconds * 10);
  return `${twoDigits(tenths / 600)}:${((tenths % 600) / 10).toFixed(1).padStart(4, "0")}`;
}
