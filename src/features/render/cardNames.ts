/**
 * The classes of a card itself. Authors write other words for phones, and let templates share a text of which each hides its
 * part: `.mobile .keys`, `.card2 .only-first`. The cards of a note with blanks are counted in the same way.
 */
export const cardClasses = (cardOrdinal: number): readonly string[] => [
  "card",
  `card${cardOrdinal + 1}`,
  "mobile",
];

/** By which style sheets mean the card itself, and no element in it. */
export const cardNames = (cardOrdinal: number): ReadonlySet<string> =>
  new Set([
    ...[":root", "html", "body", "#qa", ".nightMode", ".night_mode"],
    ...cardClasses(cardOrdinal).map((name) => `.${name}`),
  ]);
