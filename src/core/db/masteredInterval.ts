/** Days between two reviews from which on a card counts as mastered. */
export const masteredInterval = 21;

/** In SQL as the index for it says it, or SQLite would read all cards. */
export const isMastered = `"ivl" >= ${masteredInterval}`;
