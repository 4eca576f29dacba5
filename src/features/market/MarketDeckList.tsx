import CardsIcon from "~icons/material-symbols/style-outline-rounded";
import { useAtomValue } from "../../core/state/atom";
import type { Text } from "../../core/text/Text";
import { useText } from "../../core/ui/useText";
import { EmptyState } from "../../core/ui/widgets/EmptyState";
import { PagedListView } from "../../core/ui/widgets/PagedListView";
import { MarketDeckTile } from "./MarketDeckTile";
import type { DecksFor } from "./marketLists";
import { texts } from "./texts";

interface MarketDeckListProps<Query> {
  list: DecksFor<Query>;
  empty?: Text;
  end?: Text;
}

/** Decks from the market, loaded page by page. */
export function MarketDeckList<Query>({
  list,
  empty = texts.noDecks,
  end = texts.noMore,
}: MarketDeckListProps<Query>) {
  const say = useText();
  const { data } = useAtomValue(list.list);
  return (
    <div>
      <PagedListView
        list={list}
        estimatedHeight={92}
        empty={<EmptyState icon={<CardsIcon />} title={say(empty)} />}
      >
        {(deck) => <MarketDeckTile deck={deck} />}
      </PagedListView>
      {data && data.items.length > 8 && !data.hasMore && (
        <p className="py-3 text-center text-muted text-xs">{say(end)}</p>
      )}
    </div>
  );
}
