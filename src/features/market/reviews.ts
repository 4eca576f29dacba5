import { AuthNotifier } from "../../core/net/AuthNotifier";
import type { AuthUser } from "../../core/net/AuthRepository";
import { apiClientProvider } from "../../core/net/apiClientProvider";
import { deckReviews, type MarketDeckId, reviewDeck } from "../../core/net/contract/market";
import { atom, type Getter } from "../../core/state/atom";
import { atomFamily } from "../../core/state/atomFamily";
import { marketClient, refreshMarket, serverList } from "./marketLists";

/** The ratings of a deck. The learner's own is only kept until the app closes. */
export const deckReviewsProvider = atomFamily((deck_id: MarketDeckId) => {
  const fetchReviews = (get: Getter, page: { page: number; size: number }) =>
    marketClient(get).call(deckReviews, { deck_id, ...page }, { isBackground: true });
  const reviews = serverList({
    query: atom(deck_id),
    fetchPage: async (get, _deck, page) => (await fetchReviews(get, page)).list,
    count: async (get) => (await fetchReviews(get, { page: 1, size: 1 })).total,
  });
  const lastRating = atom<{ by?: AuthUser; rating: number }>({ rating: 0 });
  const myRating = atom((get) => {
    const { by, rating } = get(lastRating);
    return by === get(AuthNotifier).user ? rating : 0;
  });
  const submitRating = atom(null, async (get, set, rating: number, content: string) => {
    await get(apiClientProvider).call(reviewDeck, { deck_id, rating, content });
    set(lastRating, { by: get(AuthNotifier).user, rating });
    set(refreshMarket);
  });
  return { reviews, myRating, submitRating };
});
