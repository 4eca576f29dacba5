import { Activity, type ReactNode, useEffect, useRef, useState } from "react";
import BoltIcon from "~icons/material-symbols/bolt-rounded";
import LibraryIcon from "~icons/material-symbols/book-2-rounded";
import ExploreIcon from "~icons/material-symbols/explore-rounded";
import HomeIcon from "~icons/material-symbols/home-rounded";
import MeIcon from "~icons/material-symbols/sentiment-satisfied-rounded";
import GameIcon from "~icons/material-symbols/sports-esports-rounded";
import { AppLogger } from "../core/AppLogger";
import { appDatabaseProvider } from "../core/db/appDatabaseProvider";
import { hasAiProvider } from "../core/net/hasAiProvider";
import { StartupTrace } from "../core/StartupTrace";
import { useAtom, useAtomValue, useStore } from "../core/state/atom";
import {
  currentTabIndexProvider,
  gameTab,
  homeTab,
  isTabBarHiddenProvider,
} from "../core/state/currentTabIndexProvider";
import { presentTimeProvider } from "../core/state/todayProvider";
import { ErrorBoundary } from "../core/ui/ErrorBoundary";
import { useInertProps } from "../core/ui/inertProps";
import { lazyComponent, prefetch } from "../core/ui/lazyComponent";
import { focusTitle } from "../core/ui/navigator/focusTitle";
import { KeptLayout } from "../core/ui/navigator/KeptLayout";
import { ModalLayer } from "../core/ui/navigator/NavigatorView";
import { useNavigator } from "../core/ui/navigator/navigatorProvider";
import { ScreenFailure } from "../core/ui/navigator/ScreenFailure";
import { nextPaint } from "../core/ui/nextPaint";
import { useOnOpen } from "../core/ui/useOnOpen";
import { deckCardListPage, deckOptionsPage } from "../features/decks/pages";
import { shortageDialogs } from "../features/economy/shortageDialogs";
import { cardEditorPage } from "../features/editor/pages";
import { useReceivedPackages } from "../features/import/useReceivedPackages";
import { deckDetailPage } from "../features/market/pages";
import { unburySiblings } from "../features/schedule/siblings";
import { statisticsScreen } from "../features/stats/pages";
import { dailyCardPage } from "../features/study/pages";
import { type BarTab, HomeBottomBar } from "./HomeBottomBar";
import { HomeTab } from "./home/HomeTab";
import { aiEntry, createEntries, fetchAiCards, gameEntries } from "./menuEntries";
import { pages } from "./pages";
import { runStartupTasks } from "./runStartupTasks";
import { settingsPage } from "./settings/pages";
import { shellTexts } from "./shellTexts";
import { useEndOfLaunch } from "./start/useEndOfLaunch";

const MyCardsPage = lazyComponent(
  async () => (await import("../features/browser/cards/MyCardsPage")).MyCardsPage,
);
const MarketLibraryPage = lazyComponent(
  async () => (await import("../features/market/MarketLibraryPage")).MarketLibraryPage,
);
const GameLobbyPage = lazyComponent(
  async () => (await import("../features/game/lobby/GameLobbyPage")).GameLobbyPage,
);
const MeTabPage = lazyComponent(async () => (await import("./me/MeTabPage")).MeTabPage);

const fetchDictation = () => import("./dictateForCards");

/** Prefetches the code of the screens that the next tap may open, the likeliest first. */
function fetchNext() {
  const next = [dailyCardPage, deckCardListPage, statisticsScreen, cardEditorPage, deckOptionsPage];
  const tabScreens = [MyCardsPage, MarketLibraryPage, MeTabPage, GameLobbyPage];
  const fromTabs = [deckDetailPage, settingsPage];
  const screens = [
    ...next.map(({ name }) => pages[name]!),
    ...tabScreens,
    ...fromTabs.map(({ name }) => pages[name]!),
  ];
  void prefetch([
    ModalLayer.fetch,
    shortageDialogs,
    ...screens.map((screen) => screen.fetch),
    fetchAiCards,
    fetchDictation,
  ]);
}

const tabs: readonly (BarTab & { page: ReactNode })[] = [
  { icon: <HomeIcon />, label: shellTexts.home, page: <HomeTab onReady={fetchNext} /> },
  {
    icon: <ExploreIcon />,
    label: shellTexts.market,
    page: <MarketLibraryPage />,
  },
  { icon: <GameIcon />, label: shellTexts.game, page: <GameLobbyPage /> },
  { icon: <LibraryIcon />, label: shellTexts.library, page: <MyCardsPage /> },
  { icon: <MeIcon />, label: shellTexts.me, page: <MeTabPage /> },
];

/** The main screen: five tabs that keep their state, and the floating bar over them. */
export function HomeShell() {
  useEndOfLaunch();
  const navigator = useNavigator();
  const container = useStore();
  const [current, setCurrent] = useAtom(currentTabIndexProvider);
  const [visitedTabs] = useState(() => new Set<number>());
  visitedTabs.add(current);
  const [nextTab, setNextTab] = useState<number>();
  const lastTapped = useRef(current);
  const openTab = async (index: number) => {
    lastTapped.current = index;
    if (!visitedTabs.has(index)) {
      // A slow phone needs a third of a second to render a new tab. The bar shows the tap before that.
      setNextTab(index);
      await nextPaint();
      if (lastTapped.current !== index) return;
    }
    setNextTab(undefined);
    setCurrent(index);
  };
  const isTabBarHidden = useAtomValue(isTabBarHiddenProvider);
  const [isMenuOpen, setMenuOpen] = useState(false);
  const inert = useInertProps(isMenuOpen);
  useReceivedPackages();
  const database = useAtomValue(appDatabaseProvider);
  const now = useAtomValue(presentTimeProvider);
  useEffect(() => {
    unburySiblings(database, now).catch((error) =>
      AppLogger.warning("[Study] Could not unbury cards; the next start tries again", error),
    );
  }, [database, now]);
  useOnOpen(() => {
    StartupTrace.mark("main.initState", "首页容器构建");
    StartupTrace.markAfterNextFrame("main.firstFrame", "首页首帧（用户可交互）");
    runStartupTasks(container);
  });
  const isGame = current === gameTab;
  const hasAi = useAtomValue(hasAiProvider) !== false;
  const entries = isGame ? gameEntries : hasAi ? [aiEntry, ...createEntries] : createEntries;

  // On other tabs, the back button first returns to home. `useBackHandler` cannot do this: a page that opens
  // over the tab hides it, which ends its effects.
  const leaveTab = useRef<() => void>(undefined);
  const [timesLeft, setTimesLeft] = useState(0);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a button may close the tab and open it again
  useEffect(() => {
    if (current === homeTab) {
      const leave = leaveTab.current;
      leaveTab.current = undefined;
      leave?.();
    } else if (!leaveTab.current) {
      const leave = navigator.enterMode(() => {
        // Otherwise, the learner has tapped the home tab.
        if (leaveTab.current !== leave) return;
        leaveTab.current = undefined;
        setCurrent(homeTab);
        setTimesLeft((times) => times + 1);
      });
      leaveTab.current = leave;
    }
  }, [current, timesLeft, navigator, setCurrent]);

  // The back button and links to another tab hide the focused element.
  const shell = useRef<HTMLDivElement>(null);
  const shownTab = useRef(current);
  useEffect(() => {
    // Without a focused element, as after a touch, there is nothing to return, and looking for a title takes time.
    const hadFocus = document.activeElement !== document.body;
    if (shownTab.current !== current && hadFocus && shell.current) focusTitle(shell.current);
    shownTab.current = current;
  }, [current]);

  return (
    // Clips the gradient under the bar, which would cover the audio player.
    <div ref={shell} className="absolute inset-0 overflow-clip">
      {tabs.map(({ label, page }, index) =>
        visitedTabs.has(index) ? (
          // Hidden tabs keep their state, but load nothing until they are visible again.
          <Activity key={label.en} mode={index === current ? "visible" : "hidden"}>
            <KeptLayout isAway={index !== current}>
              <main
                // Scrolls what the tab key focuses from under the bar.
                className="h-full pt-[env(safe-area-inset-top)] [&_:focus-visible]:scroll-mb-28"
                {...inert}
              >
                <ErrorBoundary
                  fallback={() => (
                    <div className="flex h-full items-center justify-center pb-28">
                      <ScreenFailure />
                    </div>
                  )}
                >
                  {page}
                </ErrorBoundary>
              </main>
            </KeptLayout>
          </Activity>
        ) : null,
      )}
      <HomeBottomBar
        tabs={tabs}
        currentIndex={nextTab ?? current}
        onTabTap={openTab}
        entries={entries}
        onEntrySelected={(index) => entries[index]?.open?.(container)}
        onCentreAction={
          isGame || !hasAi ? undefined : async () => (await fetchDictation()).dictateForCards(container)
        }
        onMenuChange={setMenuOpen}
        isAside={isTabBarHidden}
        gameMode={isGame}
        centreIcon={isGame ? <BoltIcon /> : undefined}
        centreColour={isGame ? "#4f6ef7" : undefined}
      />
    </div>
  );
}
