/** Cards with at least this interval, in days, count as mastered. */
export const masteredInterval = 21;

/** The partial index uses this same condition. With another one, SQLite would scan all cards. */
export const isMastered = `"ivl" >= ${masteredInterval}`;
