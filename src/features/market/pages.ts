import type { MarketDeckId } from "../../core/net/contract/market";
import { pageKey } from "../../core/ui/navigator/Navigator";
import type { MarketDeck } from "./MarketDeck";

/** One market deck. `deck` or `name` is shown until the rest is loaded. */
export const deckDetailPage = pageKey<{ deckId: MarketDeckId; deck?: MarketDeck; name?: string }>(
  "marketDeckDetail",
);

/** One creator. Name and picture are shown until the rest is loaded. */
export const publisherDetailPage = pageKey<{ publisherId: string; name?: string; avatar?: string }>(
  "publisherDetail",
);

export const reportResolutionPage = pageKey<{ reportId: number }>("reportResolution");

/** The decks of the learner's account, including those that are not on this phone. */
export const myCoursesPage = pageKey("myCourses");
