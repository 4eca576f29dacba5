import type { Text } from "./Text";
import { truncateText } from "./truncateText";

const defaultDeckName: Text = { zh: "默认", en: "Default" };

/** Decks are nested by name: "English::Verbs" is inside "English". */
export const deckSeparator = "::";

/** The last part of a deck's full name. */
export function ownDeckName(name: string): string {
  const at = name.lastIndexOf(deckSeparator);
  return at < 0 ? name : name.slice(at + deckSeparator.length);
}

/** The full name of the parent deck. `undefined` at the top level. */
export function parentDeckName(name: string): string | undefined {
  const at = name.lastIndexOf(deckSeparator);
  return at > 0 ? name.slice(0, at) : undefined;
}

/** The full names of the deck and its parents, starting with the deck. */
export function deckAndAbove(name: string): string[] {
  const names: string[] = [];
  for (let above: string | undefined = name; above !== undefined; above = parentDeckName(above))
    names.push(above);
  return names;
}

/** How deep imported decks can be nested. Every screen processes all levels. */
const maxDeckLevels = 30;
/** In characters. Imported names can have any length, and every screen has to lay them out. */
const maxNameLength = 200;

/** Removes empty parts of a full name, and spaces around the others. Levels that are too deep become one. */
export function cleanDeckName(name: string): string {
  const parts = name
    .split(deckSeparator)
    .map((part) => part.trim())
    .filter((part) => part !== "");
  const deeper = parts.splice(maxDeckLevels - 1);
  return [...parts, ...(deeper.length > 0 ? [deeper.join(" ")] : [])]
    .map((part) => truncateText(part, maxNameLength))
    .join(deckSeparator);
}

/** The full name as learners read it: "French • Verbs". */
export function deckPath(name: string): Text {
  const path = name.replaceAll(deckSeparator, " • ");
  const { zh, en } = defaultDeckName;
  const withDefault = (shown: string) => path.replace(/^default(?= • |$)/i, shown);
  return { zh: withDefault(zh), en: withDefault(en) };
}

/** Adds the parent decks to a label, since there may be a deck "Verbs" for several languages. */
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

/** Whether a deck is `top` or below it. */
export function isInDeckSubtree(deck: NamedDeck, top: NamedDeck): boolean {
  return deck.id === top.id || deck.name.startsWith(top.name + deckSeparator);
}

/** The deck with the most cards, including the decks below it. If several have as many, the innermost one. */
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
