import { atom } from "../../../core/state/atom";
import { deckSearchText } from "../../decks/deckListProvider";
import type { CardQuery } from "../findCards";
import { cardList } from "./cardList";

/** Which cards the library lists; it stays as it is while the learner is elsewhere. */
export const myCardsFilter = atom<Omit<CardQuery, "searchText">>({});

/** Decks and cards are searched for with the same words. */
const myCardsQuery = atom((get): CardQuery => ({ ...get(myCardsFilter), searchText: get(deckSearchText) }));

/** All cards of the collection, page by page. */
export const MyCardsNotifier = cardList(myCardsQuery);
