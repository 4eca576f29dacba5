import { memo, type ReactNode } from "react";
import type { CardId } from "../../../core/db/ids";
import { useAtom, useAtomValue, useSetAtom } from "../../../core/state/atom";
import { useNavigator } from "../../../core/ui/navigator/navigatorProvider";
import { Spinner } from "../../../core/ui/widgets/Button";
import { ErrorView } from "../../../core/ui/widgets/ErrorView";
import { ListSkeleton } from "../../../core/ui/widgets/Skeleton";
import { VirtualList } from "../../../core/ui/widgets/VirtualList";
import type { DeckCardViewMode } from "../../decks/DeckCardViewMode";
import type { DailyCardItem } from "../../study/card/DailyCardItem";
import type { CardQuery } from "../findCards";
import type { Selection, SelectionActions } from "../list/useSelection";
import { cardDetailPage } from "../pages";
import { AnkiCardGridItem } from "./AnkiCardGridItem";
import { CardListTile } from "./CardListTile";
import type { CardList } from "./cardList";

interface CardListViewProps {
  list: CardList;
  selection: Selection<CardId>;
  mode?: DeckCardViewMode;
  /** In place of a list without cards. */
  empty: ReactNode;
}

/** The cards of a list, wherever cards are listed: a tap opens one, a long press begins to pick several. */
export function CardListView({ list, selection, mode = "row", empty }: CardListViewProps) {
  const [{ data, error }, reload] = useAtom(list.list);
  const loadNextPage = useSetAtom(list.loadNextPage);
  const query = useAtomValue(list.query);
  if (error !== undefined) return <ErrorView error={error} onRetry={reload} />;
  if (!data) return <ListSkeleton />;
  if (data.items.length === 0) return empty;
  return (
    <>
      <VirtualList
        key={mode}
        items={data.items}
        keyOf={list.idOf}
        columns={mode === "card" ? 2 : 1}
        estimatedHeight={mode === "card" ? 190 : 92}
        onNearEnd={loadNextPage}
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
      </VirtualList>
      {data.isLoadingMore && (
        <p className="flex justify-center py-4 text-muted">
          <Spinner />
        </p>
      )}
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

/** Scrolling moves the cards and must not draw each of them anew. */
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
