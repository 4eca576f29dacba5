import type { Text } from "./Text";

/** Decks are nested by name alone: "English::Verbs" lies in "English". */
export const deckSeparator = "::";

/** The last part of a deck's full name. */
export function ownDeckName(name: string): string {
  const at = name.lastIndexOf(deckSeparator);
  return at < 0 ? name : name.slice(at + deckSeparator.length);
}

/** The full name of the deck above, if there is one. */
export function parentDeckName(name: string): string | undefined {
  const at = name.lastIndexOf(deckSeparator);
  return at > 0 ? name.slice(0, at) : undefined;
}

/** The full names of a deck and of all decks above it, itself first. */
export function deckAndAbove(name: string): string[] {
  const above = parentDeckName(name);
  return above === undefined ? [name] : [name, ...deckAndAbove(above)];
}

/** Blanks round the parts of a full name, and parts without a name, fall away. */
export function cleanDeckName(name: string): string {
  const parts = name.split(deckSeparator).map((part) => part.trim());
  return parts.filter((part) => part !== "").join(deckSeparator);
}

/** A full name for reading. */
export function deckPath(name: string): string {
  return name.replaceAll(deckSeparator, " • ");
}

interface NamedDeck {
  readonly id: number;
  readonly name: string;
}

/** Whether a deck is the one at `top` or lies below it. */
export function isInDeckSubtree(deck: NamedDeck, top: NamedDeck): boolean {
  return deck.id === top.id || deck.name.startsWith(top.name + deckSeparator);
}

export function isDefaultDeck({ id, name }: NamedDeck): boolean {
  return id === 1 && name.toLowerCase() === "default";
}

export function deckDisplayName(deck: NamedDeck): Text {
  if (isDefaultDeck(deck)) return { zh: "默认", en: "Default" };
  const name = ownDeckName(deck.name);
  return { zh: name, en: name };
}
