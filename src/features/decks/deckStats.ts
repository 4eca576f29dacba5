import { findDeckNode } from "../../core/db/buildDeckTree";
import type { DeckId } from "../../core/db/ids";
import { atom } from "../../core/state/atom";
import { atomFamily } from "../../core/state/atomFamily";
import type { Loaded } from "../../core/state/loaded";
import { deckAndAbove } from "../../core/text/deckNames";
import { type DeckDue, nothingDue } from "../schedule/deckDue";
import { deckDueProvider } from "../schedule/deckDueProvider";
import { deckListProvider } from "./deckListProvider";

/** Adds the count of each deck to all of its parents. Returns the sums by full name. */
export function sumWithSubdecks(
  rows: readonly { name: string; count: number }[],
): ReadonlyMap<string, number> {
  const counts = new Map<string, number>();
  for (const { name, count } of rows)
    for (const above of deckAndAbove(name)) counts.set(above, (counts.get(above) ?? 0) + count);
  return counts;
}

/** The numbers of one deck. They are all 0 if the deck does not exist. */
export const deckStatsProvider = atomFamily((deckId: DeckId) =>
  atom(
    (get): Loaded<DeckDue> => {
      const { data, ...state } = get(deckDueProvider);
      const name = findDeckNode(get(deckListProvider).roots, deckId)?.deck.name;
      return { ...state, data: data && ((name && data.get(name)) || nothingDue) };
    },
    (_get, set) => set(deckDueProvider),
  ),
);
