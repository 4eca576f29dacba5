import { memo, type ReactNode } from "react";
import type { CardId } from "../../../core/db/ids";
import { useAtomValue } from "../../../core/state/atom";
import { useNavigator } from "../../../core/ui/navigator/navigatorProvider";
import { PagedListView } from "../../../core/ui/widgets/PagedListView";
import type { DailyCardItem } from "../../cards/DailyCardItem";
import type { DeckCardViewMode } from "../../decks/DeckCardViewMode";
import type { CardQuery } from "../findCards";
import { SelectSeveralButton } from "../list/SelectSeveralButton";
import type { Selection, SelectionActions } from "../list/useSelection";
import { cardDetailPage } from "../pages";
import { AnkiCardGridItem } from "./AnkiCardGridItem";
import { CardListTile } from "./CardListTile";
import type { CardList } from "./cardList";

interface CardListViewProps {
  list: CardList;
  selection: Selection<CardId>;
  mode?: DeckCardViewMode;
  /** Shown if the list has no cards. */
  empty: ReactNode;
}

/** A list of cards. A tap opens a card, a long press starts selecting several. */
export function CardListView({ list, selection, mode = "row", empty }: CardListViewProps) {
  const query = useAtomValue(list.query);
  return (
    <>
      <SelectSeveralButton selection={selection} />
      <PagedListView
        key={mode}
        list={list}
        columns={mode === "card" ? 2 : 1}
        estimatedHeight={mode === "card" ? 120 : 92}
        empty={empty}
      >
        {(item) => (
          <ListedCard
            item={item}
            query={query}
            mode={mode}
            isSelecting={selection.isSelecting}
            isSelected={selection.ids.has(item.card.id)}
            actions={selection.actions}
          />
        )}
      </PagedListView>
    </>
  );
}

interface ListedCardProps {
  item: DailyCardItem;
  query: CardQuery;
  mode: DeckCardViewMode;
  isSelecting: boolean;
  isSelected: boolean;
  actions: SelectionActions<CardId>;
}

/** Memoized, so that scrolling does not render every card again. */
const ListedCard = memo(function ListedCard({ query, mode, actions, ...row }: ListedCardProps) {
  const navigator = useNavigator();
  const { id } = row.item.card;
  const Item = mode === "card" ? AnkiCardGridItem : CardListTile;
  return (
    <Item
      {...row}
      onTap={() =>
        row.isSelecting ? actions.toggle(id) : navigator.push(cardDetailPage, { cardId: id, query })
      }
      onLongPress={() => actions.start(id)}
    />
  );
});
