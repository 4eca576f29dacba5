import { useState } from "react";
import type { CardId, DeckId } from "../../../core/db/ids";
import { atom } from "../../../core/state/atom";
import { CardListView } from "../../browser/cards/CardListView";
import { cardList } from "../../browser/cards/cardList";
import type { CardFilter } from "../../browser/findCards";
import type { Selection } from "../../browser/list/useSelection";

interface DeckCardsInlineListProps {
  deckId: DeckId;
  filter: CardFilter;
  selection: Selection<CardId>;
}

/** The deck's own cards within the tree. Use deck and filter as `key`, since later changes are ignored. */
export function DeckCardsInlineList({ deckId, filter, selection }: DeckCardsInlineListProps) {
  const [cards] = useState(() => cardList(atom({ ...filter, deckId, ownCardsOnly: true })));
  return (
    <div className="pb-2">
      <CardListView list={cards} selection={selection} empty={null} />
    </div>
  );
}
