import { findDeckNode } from "../../../core/db/buildDeckTree";
import { atom } from "../../../core/state/atom";
import { deckListProvider, deckSearchText } from "../../decks/deckListProvider";
import type { CardQuery } from "../findCards";
import { cardList } from "./cardList";

type MyCardsFilter = Omit<CardQuery, "searchText">;

const chosenFilter = atom<MyCardsFilter>({});

/** Which cards the library lists. It stays while the learner is elsewhere, but for a deck that is gone. */
export const myCardsFilter = atom(
  (get): MyCardsFilter => {
    const filter = get(chosenFilter);
    const { roots, hasLoaded } = get(deckListProvider);
    const isGone = filter.deckId !== undefined && hasLoaded && !findDeckNode(roots, filter.deckId);
    return isGone ? { ...filter, deckId: undefined } : filter;
  },
  (_get, set, filter: MyCardsFilter) => set(chosenFilter, filter),
);

/** Decks and cards are searched for with the same words. */
const myCardsQuery = atom((get): CardQuery => ({ ...get(myCardsFilter), searchText: get(deckSearchText) }));

/** All cards of the collection, page by page. */
export const MyCardsNotifier = cardList(myCardsQuery);
