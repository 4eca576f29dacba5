import type { AnkiDeck } from "../../core/db/AnkiDeck";
import { deckAndAbove, isDefaultDeck } from "../../core/text/deckNames";

/**
 * Returns the top-level decks, without the default deck and filtered ones. A deck below one of those, or
 * below a missing parent, counts as top-level.
 */
export function topDecks(decks: readonly AnkiDeck[]): AnkiDeck[] {
  const courses = decks.filter((deck) => !isDefaultDeck(deck) && deck.dyn !== 1);
  const names = new Set(courses.map((deck) => deck.name));
  return courses.filter(
    ({ name }) => !deckAndAbove(name).some((above) => above !== name && names.has(above)),
  );
}
