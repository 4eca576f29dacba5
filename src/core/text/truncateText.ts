/** Shortens a text of more than `maxLength` characters, and ends it with "…". Never cuts an emoji in half. */
export function truncateText(text: string, maxLength: number): string {
  if (text.length <= maxLength) return text;
  // Created only here, since older browsers have no `Segmenter`, but can use the rest of the app.
  const { index } = new Intl.Segmenter().segment(text).containing(maxLength - 1)!;
  return `${text.slice(0, index)}…`;
}
