import type { AnkiDeck } from "../../core/db/AnkiDeck";
import { deckAndAbove, isDefaultDeck } from "../../core/text/deckNames";

/**
 * The decks that a learner thinks of as such. The default deck and filtered ones are none of them, and what lies below such a
 * deck, or below a parent that is missing, stands for itself.
 */
export function topDecks(decks: readonly AnkiDeck[]): AnkiDeck[] {
  const courses = decks.filter((deck) => !isDefaultDeck(deck) && deck.dyn !== 1);
  const names = new Set(courses.map((deck) => deck.name));
  return courses.filter(
    ({ name }) => !deckAndAbove(name).some((above) => above !== name && names.has(above)),
  );
}
