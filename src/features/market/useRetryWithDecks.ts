import { useEffect } from "react";
import { type Atom, useAtomValue, useStore } from "../../core/state/atom";
import type { Loaded, LoadedAtom } from "../../core/state/loaded";

/**
 * For what stands beside a list of decks: where nothing could be fetched, the list says so and offers another try, which
 * brings this along. True once the decks are there.
 */
export function useRetryWithDecks(source: LoadedAtom<unknown>, decks: Atom<Loaded<unknown>>): boolean {
  const container = useStore();
  const hasDecks = useAtomValue(decks).data !== undefined;
  useEffect(() => {
    if (hasDecks && container.get(source).error !== undefined) container.set(source);
  }, [hasDecks, container, source]);
  return hasDecks;
}
