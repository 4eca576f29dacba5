import { useState } from "react";
import type { CardId, DeckId } from "../../../core/db/ids";
import { atom } from "../../../core/state/atom";
import type { CardFilter } from "../findCards";
import type { Selection } from "../list/useSelection";
import { CardListView } from "./CardListView";
import { cardList } from "./cardList";

interface DeckCardsInlineListProps {
  deckId: DeckId;
  filter: CardFilter;
  selection: Selection<CardId>;
}

/** The cards that lie in a deck itself, inside the deck tree. Give it deck and filter as `key`. */
export function DeckCardsInlineList({ deckId, filter, selection }: DeckCardsInlineListProps) {
  const [cards] = useState(() => cardList(atom({ ...filter, deckId, ownCardsOnly: true })));
  return (
    <div className="pb-2">
      <CardListView list={cards} selection={selection} empty={null} />
    </div>
  );
}
