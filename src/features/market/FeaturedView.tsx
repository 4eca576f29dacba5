import { useAtom, useAtomValue } from "../../core/state/atom";
import { useText } from "../../core/ui/useText";
import { ChoiceChip } from "../../core/ui/widgets/Chip";
import { Skeleton } from "../../core/ui/widgets/Skeleton";
import { FeaturedCarousel } from "./FeaturedCarousel";
import { MarketDeckList } from "./MarketDeckList";
import { featuredDecks, marketDecks, marketSort } from "./marketLists";
import { texts } from "./texts";
import { useRetryWithDecks } from "./useRetryWithDecks";

const sorts = ["hot", "latest", "composite"] as const;

/** The first tab of the market: featured decks on large cards, then all decks. */
export function FeaturedView() {
  const say = useText();
  const { data: featured, error } = useAtomValue(featuredDecks);
  useRetryWithDecks(featuredDecks, marketDecks.list);
  const [currentSort, setSort] = useAtom(marketSort);
  return (
    <>
      {/* Includes the height of the dots below the carousel. */}
      {!featured && error === undefined && <Skeleton className="mb-3.5 h-38" />}
      {featured && featured.length > 0 && (
        <FeaturedCarousel key={featured.map(({ id }) => id).join()} decks={featured} />
      )}
      <fieldset className="flex gap-2" aria-label={say(texts.order)}>
        {sorts.map((sort) => (
          <ChoiceChip key={sort} selected={sort === currentSort} onTap={() => setSort(sort)}>
            {say(texts[sort])}
          </ChoiceChip>
        ))}
      </fieldset>
      <MarketDeckList list={marketDecks} />
    </>
  );
}
