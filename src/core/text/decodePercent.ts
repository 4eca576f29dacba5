/** "my%20lake.png" is "my lake.png". What was typed by hand may hold a "%" of its own, and stays as it is. */
export function decodePercent(text: string): string {
  try {
    return decodeURIComponent(text);
  } catch {
    return text;
  }
}
