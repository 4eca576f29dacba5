import { findDeckNode } from "../../../core/db/buildDeckTree";
import { atom } from "../../../core/state/atom";
import { deckListProvider, deckSearchText } from "../../decks/deckListProvider";
import type { CardQuery } from "../findCards";
import { cardList } from "./cardList";

type MyCardsFilter = Omit<CardQuery, "searchText">;

const chosenFilter = atom<MyCardsFilter>({});

/** The library's filter. It stays while other pages are open, except for a deck that was deleted. */
export const myCardsFilter = atom(
  (get): MyCardsFilter => {
    const filter = get(chosenFilter);
    const { roots, hasLoaded } = get(deckListProvider);
    const isGone = filter.deckId !== undefined && hasLoaded && !findDeckNode(roots, filter.deckId);
    return isGone ? { ...filter, deckId: undefined } : filter;
  },
  (_get, set, filter: MyCardsFilter) => set(chosenFilter, filter),
);

/** Decks and cards share one search text. */
const myCardsQuery = atom((get): CardQuery => ({ ...get(myCardsFilter), searchText: get(deckSearchText) }));

/** The cards in the library, page by page. */
export const MyCardsNotifier = cardList(myCardsQuery);
