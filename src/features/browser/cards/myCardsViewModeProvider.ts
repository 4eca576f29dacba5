import { atom } from "../../../core/state/atom";

export type MyCardsViewMode = "all" | "wordList";

/** What the library shows: decks, or all cards. */
export const myCardsViewModeProvider = atom<MyCardsViewMode>("wordList");
