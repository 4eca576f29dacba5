import { useDeferredValue, useEffect, useRef, useState } from "react";
import CoursesIcon from "~icons/material-symbols/menu-book-outline-rounded";
import { useSetAtom, useStore } from "../../core/state/atom";
import { currentTabIndexProvider, marketTab } from "../../core/state/currentTabIndexProvider";
import { settled } from "../../core/state/reload";
import { takeLostFocus } from "../../core/ui/navigator/focusTitle";
import { useNavigator } from "../../core/ui/navigator/navigatorProvider";
import { useText } from "../../core/ui/useText";
import { IconButton } from "../../core/ui/widgets/IconButton";
import { PullToRefresh } from "../../core/ui/widgets/PullToRefresh";
import { SearchField } from "../../core/ui/widgets/SearchField";
import { SegmentedSwitch } from "../../core/ui/widgets/SegmentedSwitch";
import { CategoryBrowser } from "./CategoryBrowser";
import { FeaturedView } from "./FeaturedView";
import { MarketRankingsView } from "./MarketRankingsView";
import { MarketSearchResults } from "./MarketSearchResults";
import {
  decksOfCategory,
  featuredDecks,
  foundDecks,
  foundPublishers,
  marketCategories,
  marketDecks,
  marketKeyword,
  type RankingKey,
  rankingOf,
  refreshMarket,
  shownRanking,
} from "./marketLists";
import { myCoursesPage } from "./pages";
import { texts } from "./texts";
import { useDebouncedSearch } from "./useDebouncedSearch";

type MarketLibraryTab = "recommend" | "category" | "rank";

/** The view of each tab, and the data that a pull to refresh waits for. */
const views = {
  recommend: { View: FeaturedView, sources: () => [featuredDecks, marketDecks.list] },
  category: { View: CategoryBrowser, sources: () => [marketCategories, decksOfCategory.list] },
  rank: { View: MarketRankingsView, sources: (ranking: RankingKey) => [rankingOf(ranking)] },
};
const tabs = Object.keys(views) as MarketLibraryTab[];

/** The market tab, with decks that others share. */
export function MarketLibraryPage() {
  const say = useText();
  const navigator = useNavigator();
  const container = useStore();
  const [tab, setTab] = useState<MarketLibraryTab>("recommend");
  const [searchText, setSearchText] = useState("");
  const search = useSetAtom(marketKeyword);
  const isSearching = useDebouncedSearch(searchText, search);
  const { View } = views[useDeferredValue(tab)];
  const refreshLists = useSetAtom(refreshMarket);
  const wasLeft = useRef(false);
  useEffect(() => {
    if (wasLeft.current) refreshLists();
    return () => {
      // Effects also end if a page opens over the market, but only a change of the tab should refresh it.
      wasLeft.current = container.get(currentTabIndexProvider) !== marketTab;
    };
  }, [container, refreshLists]);
  const refresh = () => {
    refreshLists();
    return settled(
      container,
      searchText.trim()
        ? [foundDecks.list, foundPublishers.list]
        : views[tab].sources(container.get(shownRanking)),
    );
  };
  return (
    <PullToRefresh onRefresh={refresh}>
      <div className="mx-auto flex max-w-3xl flex-col gap-3 px-4 pt-3 pb-32">
        <h1 ref={takeLostFocus} className="sr-only">
          {say(texts.title)}
        </h1>
        <div className="flex items-center gap-1">
          <div className="min-w-0 flex-1">
            <SearchField value={searchText} onChange={setSearchText} placeholder={say(texts.searchHint)} />
          </div>
          <IconButton
            icon={<CoursesIcon />}
            label={say(texts.myCourses)}
            onClick={() => navigator.push(myCoursesPage)}
          />
        </div>
        {searchText.trim() ? (
          <MarketSearchResults keyword={searchText.trim()} isSearching={isSearching} />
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
