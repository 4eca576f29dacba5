/**
 * A card that was missed three times, or whose ease has fallen to 130 %. In SQL as the index for it says it, or SQLite would
 * read all cards.
 */
export const isStubborn = '"lapses" >= 3 OR ("factor" > 0 AND "factor" <= 1300)';
