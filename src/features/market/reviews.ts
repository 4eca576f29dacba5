import { AuthNotifier } from "../../core/net/AuthNotifier";
import type { AuthUser } from "../../core/net/AuthRepository";
import { apiClientProvider } from "../../core/net/apiClientProvider";
import { deckReviews, type MarketDeckId, reviewDeck } from "../../core/net/contract/market";
import { atom } from "../../core/state/atom";
import { keyed } from "../../core/state/keyed";
import { loaded } from "../../core/state/loaded";
import { marketClient, renewMarket } from "./marketLists";

/** What learners think of a deck, and the learner's own stars while the app runs. */
export const deckReviewsProvider = keyed((deck_id: MarketDeckId) => {
  const length = atom(20);
  const reviews = loaded((get) =>
    marketClient(get).call(deckReviews, { deck_id, page: 1, size: get(length) }, { isBackground: true }),
  );
  const rated = atom<{ by?: AuthUser; rating: number }>({ rating: 0 });
  const myRating = atom((get) => {
    const { by, rating } = get(rated);
    return by === get(AuthNotifier).user ? rating : 0;
  });
  const submitRating = atom(null, async (get, set, rating: number, content: string) => {
    await get(apiClientProvider).call(reviewDeck, { deck_id, rating, content });
    set(rated, { by: get(AuthNotifier).user, rating });
    set(renewMarket);
  });
  return { reviews, length, myRating, submitRating };
});
