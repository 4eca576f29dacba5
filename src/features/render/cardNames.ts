/**
 * The classes of the card element. Authors use them for rules that apply only to phones (`.mobile .keys`), or
 * only to one template of a note type (`.card2 .only-first`). Cloze cards are numbered in the same way.
 */
export const cardClasses = (cardOrdinal: number): readonly string[] => [
  "card",
  `card${cardOrdinal + 1}`,
  "mobile",
];

/** Selectors that mean the card itself, and no element in it. */
export const cardNames = (cardOrdinal: number): ReadonlySet<string> =>
  new Set([
    ...[":root", "html", "body", "#qa", ".nightMode", ".night_mode"],
    ...cardClasses(cardOrdinal).map((name) => `.${name}`),
  ]);
