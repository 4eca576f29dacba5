import type { AnkiDeck } from "../../core/db/AnkiDeck";
import { isPlaceholder } from "../../core/db/buildDeckTree";
import { collectionWrite } from "../../core/db/collectionWrite";
import { DeckRepository } from "../../core/db/DeckRepository";
import type { Outcome } from "../../core/db/engine/changeCollection";
import type { DeckId } from "../../core/db/ids";
import { atom } from "../../core/state/atom";
import { cleanDeckName, deckSeparator } from "../../core/text/deckNames";

export const createDeck = collectionWrite(DeckRepository.createDeck);
export const changeDeckName = collectionWrite(DeckRepository.changeDeckName);
export const deleteDeck = collectionWrite(DeckRepository.deleteDeck, { makesRoom: true });

/** Returns the id of a deck in the tree. If it is a parent without a row in the collection, creates it. */
export const ensureDeck = atom(
  null,
  async (_get, set, { id, name }: Pick<AnkiDeck, "id" | "name">): Promise<Outcome<DeckId>> =>
    isPlaceholder({ id }) ? set(createDeck, { name }) : { ok: true, value: id },
);

/** Returns the full name of a deck that was typed under a parent. "::" separates further levels. */
export function typedDeckName(typed: string, parentName?: string): string {
  const name = cleanDeckName(typed);
  return name && parentName ? parentName + deckSeparator + name : name;
}
