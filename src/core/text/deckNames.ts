import { beginningOf } from "./beginningOf";
import type { Text } from "./Text";

const defaultDeckName: Text = { zh: "默认", en: "Default" };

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
  const names: string[] = [];
  for (let above: string | undefined = name; above !== undefined; above = parentDeckName(above))
    names.push(above);
  return names;
}

/** Nobody finds a deck that lies deeper, and every screen goes through all levels. */
const deepestDeck = 30;
/** Packages bring names of any length, and every screen lays them out. */
const longestName = 200;

/** Blanks round the parts of a full name, and parts without a name, fall away. What lies too deep becomes one name. */
export function cleanDeckName(name: string): string {
  const parts = name
    .split(deckSeparator)
    .map((part) => part.trim())
    .filter((part) => part !== "");
  const deeper = parts.splice(deepestDeck - 1);
  return [...parts, ...(deeper.length > 0 ? [deeper.join(" ")] : [])]
    .map((part) => beginningOf(part, longestName))
    .join(deckSeparator);
}

/** A full name for reading. */
export function deckPath(name: string): Text {
  const path = name.replaceAll(deckSeparator, " • ");
  const { zh, en } = defaultDeckName;
  const withDefault = (shown: string) => path.replace(/^default(?= • |$)/i, shown);
  return { zh: withDefault(zh), en: withDefault(en) };
}

/** For a label above the name of a deck: there may be "Verbs" in several languages. */
export function withDeckAbove(label: Text, name: string): Text {
  const above = parentDeckName(name);
  if (!above) return label;
  const { zh, en } = deckPath(above);
  return { zh: `${label.zh} · ${zh}`, en: `${label.en} · ${en}` };
}

interface NamedDeck {
  readonly id: number;
  readonly name: string;
}

/** Whether a deck is the one at `top` or lies below it. */
export function isInDeckSubtree(deck: NamedDeck, top: NamedDeck): boolean {
  return deck.id === top.id || deck.name.startsWith(top.name + deckSeparator);
}

/** Where most cards are, with those in decks inside it. Of decks that hold as many, the innermost. */
export function fullestDeck<Deck extends NamedDeck>(
  decks: readonly Deck[],
  cardCounts: ReadonlyMap<number, number>,
): Deck | undefined {
  const counts = new Map<string, number>();
  for (const { id, name } of decks) {
    const count = cardCounts.get(id) ?? 0;
    if (count > 0) for (const each of deckAndAbove(name)) counts.set(each, (counts.get(each) ?? 0) + count);
  }
  const most = Math.max(...counts.values());
  return decks
    .filter(({ name }) => counts.get(name) === most)
    .reduce<Deck | undefined>(
      (one, other) => (one && one.name.length >= other.name.length ? one : other),
      undefined,
    );
}

export function isDefaultDeck({ id, name }: NamedDeck): boolean {
  return id === 1 && name.toLowerCase() === "default";
}

export function deckDisplayName(deck: NamedDeck): Text {
  if (isDefaultDeck(deck)) return defaultDeckName;
  const name = ownDeckName(deck.name);
  return { zh: name, en: name };
}
