import { atom } from "../../../core/state/atom";
import type { CardQuery } from "../findCards";
import { cardList } from "./cardList";

/** What the My Cards page lists; it stays as it is while the learner is elsewhere. */
export const myCardsQuery = atom<CardQuery>({ searchText: "" });

/** All cards of the collection, page by page. */
export const MyCardsNotifier = cardList(myCardsQuery);
