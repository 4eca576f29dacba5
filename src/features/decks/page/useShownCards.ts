import { useEffect, useState } from "react";
import type { AnkiDeckNode } from "../../../core/db/buildDeckTree";
import { atom, useAtom } from "../../../core/state/atom";
import { cardIds, cardList } from "../../browser/cards/cardList";
import type { CardQuery } from "../../browser/findCards";

/** Which cards a deck's page shows: those of the deck, or of one of its sub-decks, as they are searched and filtered. */
export function useShownCards(node: AnkiDeckNode) {
  const [lists] = useState(() => {
    const query = atom<CardQuery>({ deckId: node.deck.id, searchText: "" });
    return { query, cards: cardList(query), all: cardIds(query) };
  });
  const [query, setQuery] = useAtom(lists.query);
  const change = (part: Partial<CardQuery>) => setQuery((before) => ({ ...before, ...part }));
  const subdeck = node.children.find((child) => child.deck.id === query.deckId);
  // A sub-deck that was deleted or moved away is no longer chosen.
  const isAstray = !subdeck && query.deckId !== node.deck.id;
  useEffect(() => {
    if (isAstray) setQuery((before) => ({ ...before, deckId: node.deck.id }));
  }, [isAstray, node.deck.id, setQuery]);
  return { cards: lists.cards, all: lists.all, query, change, subdeck };
}
