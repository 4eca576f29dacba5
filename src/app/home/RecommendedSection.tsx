import HeartIcon from "~icons/material-symbols/favorite-rounded";
import { useAtomValue, useSetAtom } from "../../core/state/atom";
import { currentTabIndexProvider, marketTab } from "../../core/state/currentTabIndexProvider";
import { useText } from "../../core/ui/useText";
import { Skeleton } from "../../core/ui/widgets/Skeleton";
import { MarketDeckTile } from "../../features/market/MarketDeckTile";
import { recommendedDeckProvider } from "../../features/market/marketLists";
import { SectionHead } from "./SectionHead";
import { SectionLink } from "./SectionLink";
import { texts } from "./texts";

/** A deck from the market, for learners without a course in progress. Shows nothing without a network. */
export function RecommendedSection() {
  const say = useText();
  const openTab = useSetAtom(currentTabIndexProvider);
  const { data: deck, isLoading } = useAtomValue(recommendedDeckProvider);
  if (!deck && !isLoading) return null;
  return (
    <section>
      <SectionHead icon={<HeartIcon />} title={say(texts.recommended)}>
        <SectionLink onTap={() => openTab(marketTab)}>{say(texts.explore)}</SectionLink>
      </SectionHead>
      <div className="mt-2.5">{deck ? <MarketDeckTile deck={deck} /> : <Skeleton className="h-23" />}</div>
    </section>
  );
}
