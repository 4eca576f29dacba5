import { useDeferredValue, useState } from "react";
import { useSetAtom, useStore } from "../../core/state/atom";
import { reload } from "../../core/state/reload";
import { useText } from "../../core/ui/useText";
import { PullToRefresh } from "../../core/ui/widgets/PullToRefresh";
import { SearchField } from "../../core/ui/widgets/SearchField";
import { SegmentedSwitch } from "../../core/ui/widgets/SegmentedSwitch";
import { CategoryBrowser } from "./CategoryBrowser";
import { FeaturedView } from "./FeaturedView";
import { MarketRankingsView } from "./MarketRankingsView";
import { MarketSearchResults } from "./MarketSearchResults";
import { featuredDecks, marketCategories, marketDecks, marketKeyword } from "./marketLists";
import { texts } from "./texts";
import { useSearchPause } from "./useSearchPause";

export type MarketLibraryTab = "recommend" | "category" | "rank";

const views = { recommend: FeaturedView, category: CategoryBrowser, rank: MarketRankingsView };
const tabs = Object.keys(views) as MarketLibraryTab[];

/** The second tab: decks that others share. */
export function MarketLibraryPage() {
  const say = useText();
  const container = useStore();
  const [tab, setTab] = useState<MarketLibraryTab>("recommend");
  const [typed, setTyped] = useState("");
  const search = useSetAtom(marketKeyword);
  const isSearching = useSearchPause(typed, search);
  const View = views[useDeferredValue(tab)];
  const refresh = () => reload(container, [marketCategories, featuredDecks, marketDecks.list]);
  return (
    <PullToRefresh onRefresh={refresh}>
      <div className="mx-auto flex max-w-3xl flex-col gap-3 px-4 pt-3 pb-32">
        <SearchField value={typed} onChange={setTyped} placeholder={say(texts.searchHint)} />
        {typed.trim() ? (
          <MarketSearchResults keyword={typed.trim()} isSearching={isSearching} />
        ) : (
          <>
            <SegmentedSwitch
              label={say(texts.sections)}
              options={tabs.map((value) => ({ value, label: say(texts[value]) }))}
              value={tab}
              onChange={setTab}
            />
            <View />
          </>
        )}
      </div>
    </PullToRefresh>
  );
}
