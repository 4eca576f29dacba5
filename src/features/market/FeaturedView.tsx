import { useEffect } from "react";
import { useAtom, useAtomValue, useStore } from "../../core/state/atom";
import { useText } from "../../core/ui/useText";
import { ChoiceChip } from "../../core/ui/widgets/Chip";
import { Skeleton } from "../../core/ui/widgets/Skeleton";
import { FeaturedDeckCard } from "./FeaturedDeckCard";
import { MarketDeckList } from "./MarketDeckList";
import { featuredDecks, marketDecks, marketFilter } from "./marketLists";
import { texts } from "./texts";

const sorts = ["hot", "latest", "composite"] as const;

/** The shop window: a few decks in large, then all of them. */
export function FeaturedView() {
  const say = useText();
  const container = useStore();
  const { data: featured, error } = useAtomValue(featuredDecks);
  const hasDecks = useAtomValue(marketDecks.list).data !== undefined;
  // The list below says what is wrong, and brings these along once it is there.
  useEffect(() => {
    if (hasDecks && container.get(featuredDecks).error !== undefined) container.set(featuredDecks);
  }, [hasDecks, container]);
  const [filter, setFilter] = useAtom(marketFilter);
  return (
    <>
      {!featured && error === undefined && <Skeleton className="h-38" />}
      {featured && featured.length > 0 && (
        <ul className="-mx-4 flex snap-x snap-mandatory scroll-px-4 gap-3 overflow-x-auto px-4 pb-1 [scrollbar-width:none]">
          {featured.map((deck, index) => (
            <li key={deck.id} className="w-[min(100%,22rem)] shrink-0 snap-start">
              <FeaturedDeckCard deck={deck} position={index} />
            </li>
          ))}
        </ul>
      )}
      <fieldset className="flex gap-2" aria-label={say(texts.order)}>
        {sorts.map((sort) => (
          <ChoiceChip
            key={sort}
            selected={filter.sort === sort}
            onTap={() => setFilter({ categoryId: "all", sort })}
          >
            {say(texts[sort])}
          </ChoiceChip>
        ))}
      </fieldset>
      <MarketDeckList list={marketDecks} />
    </>
  );
}
