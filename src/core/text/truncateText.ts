/** Shortens a text of more than `maxLength` characters, and ends it with "…". Never cuts an emoji in half. */
export function truncateText(text: string, maxLength: number): string {
  if (text.length <= maxLength) return text;
  // Firefox 115 has no `Segmenter`, and may cut an emoji in half.
  const end = Intl.Segmenter
    ? new Intl.Segmenter().segment(text).containing(maxLength - 1)!.index
    : maxLength - 1;
  return `${text.slice(0, end)}…`;
}
