/** Shortens a text that has more than `maxLength` characters, and ends it with "…". */
export const beginningOf = (text: string, maxLength: number): string =>
  text.length > maxLength ? `${text.slice(0, maxLength - 1)}…` : text;
