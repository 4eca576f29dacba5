/** The app's one rule for links out of cards, decks and messages: only web pages open, and none by a relative path. */
export function webLink(address: string): string | undefined {
  const url = URL.parse(address.trim());
  return url?.protocol === "https:" || url?.protocol === "http:" ? url.href : undefined;
}
