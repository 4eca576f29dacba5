/** Decodes "my%20lake.png". A text with another "%" was typed by hand, and stays as it is. */
export function decodePercent(text: string): string {
  try {
    return decodeURIComponent(text);
  } catch {
    return text;
  }
}
