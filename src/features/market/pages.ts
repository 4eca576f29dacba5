import type { MarketDeckId } from "../../core/net/contract/market";
import { pageKey } from "../../core/ui/navigator/Navigator";
import type { MarketDeck } from "./MarketDeck";

/** One deck of the market. What the caller knows of it is shown until the rest is there. */
export const deckDetailPage = pageKey<{ deckId: MarketDeckId; deck?: MarketDeck; name?: string }>(
  "marketDeckDetail",
);

/** A creator. Name and picture are shown until the rest is there. */
export const publisherDetailPage = pageKey<{ publisherId: string; name?: string; avatar?: string }>(
  "publisherDetail",
);

/** What came of a report. */
export const reportResolutionPage = pageKey<{ reportId: number }>("reportResolution");

/** The decks of the learner's account, on this phone or not yet. */
export const myCoursesPage = pageKey("myCourses");
