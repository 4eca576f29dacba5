import type { DeckId } from "../../core/db/ids";
import type { AnkiNotetype } from "../../core/db/notetypes/AnkiNotetype";
import { buildStockNotetypes } from "../../core/db/setup/buildStockNotetypes";

/**
 * Returns the note types to offer for a deck: one of each built-in kind, where the deck's own one replaces
 * the default, and the learner's other note types, except those of other decks.
 */
export function availableNotetypes(
  notetypes: readonly AnkiNotetype[],
  deckId: DeckId | undefined,
): AnkiNotetype[] {
  const stored = new Map(notetypes.map((notetype) => [notetype.id, notetype]));
  const byKind = new Map(
    buildStockNotetypes().map((stock) => [stock.originalStockKind, stored.get(stock.id) ?? stock]),
  );
  const ofDeck = notetypes.filter((notetype) => deckId !== undefined && notetype.did === deckId);
  for (const notetype of ofDeck) byKind.set(notetype.originalStockKind, notetype);

  const isBuiltIn = (notetype: AnkiNotetype) => notetype.preventDeletion && notetype.originalStockKind !== 0;
  const own = notetypes.filter(
    (notetype) => !isBuiltIn(notetype) && (notetype.did === undefined || notetype.did === deckId),
  );
  return [...new Set([...byKind.values(), ...own])];
}
