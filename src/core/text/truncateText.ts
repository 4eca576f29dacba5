const letters = new Intl.Segmenter();

/** Shortens a text of more than `maxLength` characters, and ends it with "…". Never cuts an emoji in half. */
export const truncateText = (text: string, maxLength: number): string =>
  text.length > maxLength
    ? `${text.slice(0, letters.segment(text).containing(maxLength - 1)!.index)}…`
    : text;
