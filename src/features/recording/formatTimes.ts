const twoDigits = (value: number) => String(Math.floor(value)).padStart(2, "0");

/** Formats milliseconds as "02:05". Whole hours are not shown. */
export function formatDurationMmSs(ms: number): string {
  const seconds = Math.floor(ms / 1000);
  return `${twoDigits((seconds / 60) % 60)}:${twoDigits(seconds % 60)}`;
}

/** Formats seconds as "01:05.4". */
export function formatTrimTime(seconds: number): string {
  // Rounds first, so that 59.96 s become a minute and not "00:60.0".
  const tenths = Math.round(seconds * 10);
  return `${twoDigits(tenths / 600)}:${((tenths % 600) / 10).toFixed(1).padStart(4, "0")}`;
}
