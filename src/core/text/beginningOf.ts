/** A text as it is, or its beginning where it is longer than that many characters. */
export const beginningOf = (text: string, longest: number): string =>
  text.length > longest ? `${text.slice(0, longest - 1)}…` : text;
