import { useEffect } from "react";
import { type Atom, useAtomValue, useStore } from "../../core/state/atom";
import type { Loaded, LoadedAtom } from "../../core/state/loaded";

/**
 * Reloads `source` after an error once the list of decks beside it has loaded: the retry button of the list
 * is enough for both. Returns whether the decks are loaded.
 */
export function useRetryWithDecks(source: LoadedAtom<unknown>, decks: Atom<Loaded<unknown>>): boolean {
  const container = useStore();
  const hasDecks = useAtomValue(decks).data !== undefined;
  useEffect(() => {
    if (hasDecks && container.get(source).error !== undefined) container.set(source);
  }, [hasDecks, container, source]);
  return hasDecks;
}
