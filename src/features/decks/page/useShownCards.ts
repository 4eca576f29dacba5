import { useEffect, useState } from "react";
import type { AnkiDeckNode } from "../../../core/db/buildDeckTree";
import { atom, useAtom } from "../../../core/state/atom";
import { cardIds, cardList } from "../../browser/cards/cardList";
import type { CardQuery } from "../../browser/findCards";

/** The cards on a deck's page: those of the deck or of a selected subdeck, with search and filter. */
export function useShownCards(node: AnkiDeckNode) {
  const [lists] = useState(() => {
    const query = atom<CardQuery>({ deckId: node.deck.id, searchText: "" });
    return { query, cards: cardList(query), allIds: cardIds(query) };
  });
  const [query, setQuery] = useAtom(lists.query);
  const changeQuery = (changes: Partial<CardQuery>) => setQuery((before) => ({ ...before, ...changes }));
  const subdeck = node.children.find((child) => child.deck.id === query.deckId);
  // Deselects a subdeck that was deleted or moved.
  const isSubdeckGone = !subdeck && query.deckId !== node.deck.id;
  useEffect(() => {
    if (isSubdeckGone) setQuery((before) => ({ ...before, deckId: node.deck.id }));
  }, [isSubdeckGone, node.deck.id, setQuery]);
  return { cards: lists.cards, allIds: lists.allIds, query, changeQuery, subdeck };
}
