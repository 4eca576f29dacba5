/**
 * Whether a card was missed three times, or its ease has dropped to 130 %. The partial index uses this same
 * condition. With another one, SQLite would scan all cards.
 */
export const isStubborn = '"lapses" >= 3 OR ("factor" > 0 AND "factor" <= 1300)';
