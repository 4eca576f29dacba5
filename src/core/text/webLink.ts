/** The app's one rule for links out of cards, decks and messages: only web pages open, and none by a relative path. */
export function webLink(address: string): string | undefined {
  try {
    const { protocol, href } = new URL(address.trim());
    return protocol === "https:" || protocol === "http:" ? href : undefined;
  } catch {
    return undefined;
  }
}
