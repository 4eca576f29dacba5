/**
 * Checks a link from a card, a deck or a message. Only absolute web addresses may be opened. For others, such
 * as `javascript:` links, which would run code, it returns `undefined`.
 */
export function webLink(address: string): string | undefined {
  try {
    const { protocol, href } = new URL(address.trim());
    return protocol === "https:" || protocol === "http:" ? href : undefined;
  } catch {
    return undefined;
  }
}
