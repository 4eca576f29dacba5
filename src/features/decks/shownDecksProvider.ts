import type { AnkiDeckNode } from "../../core/db/buildDeckTree";
import { atom } from "../../core/state/atom";
import { isDefaultDeck } from "../../core/text/deckNames";
import { deckDueProvider } from "../schedule/deckDueProvider";
import { deckListProvider } from "./deckListProvider";

/** The decks in the library. The default deck is left out if it is empty and there are others. */
export const shownDecksProvider = atom((get): readonly AnkiDeckNode[] => {
  const { visibleRoots } = get(deckListProvider);
  const dues = get(deckDueProvider).data;
  const decks = visibleRoots.filter(
    ({ deck, children }) =>
      !isDefaultDeck(deck) || children.length > 0 || (dues?.get(deck.name)?.total ?? 1) > 0,
  );
  return decks.length > 0 ? decks : visibleRoots;
});
