import { appDatabaseProvider, collectionChangeCounter } from "../../core/db/appDatabaseProvider";
import { findDeckNode } from "../../core/db/buildDeckTree";
import type { CollectionReader } from "../../core/db/engine/AppDatabase";
import type { DeckId } from "../../core/db/ids";
import { atom } from "../../core/state/atom";
import { keyed } from "../../core/state/keyed";
import { type Loaded, loaded } from "../../core/state/loaded";
import { parentDeckName } from "../../core/text/deckNames";
import { deckDueProvider } from "../study/schedule/deckDueProvider";
import type { DeckDue } from "../study/schedule/due";
import { deckListProvider } from "./deckListProvider";

/** The cards of a deck together with all decks below it. */
export interface DeckStats {
  readonly total: number;
  /** Waiting for an answer now, whatever the daily limits say. */
  readonly due: number;
  readonly newCount: number;
  /** With an interval of 21 days or more. */
  readonly mastered: number;
  /** Whole, from 0 to 100. */
  readonly masteredPercent: number;
  readonly answeredToday: number;
  /** What the limits still let through today. */
  readonly remainingDue: number;
  readonly remainingNew: number;
  /** Answered today or still to come, each card once. */
  readonly target: number;
}

export const noDeckStats: DeckStats = {
  total: 0,
  due: 0,
  newCount: 0,
  mastered: 0,
  masteredPercent: 0,
  answeredToday: 0,
  remainingDue: 0,
  remainingNew: 0,
  target: 0,
};

function deckStats({ total, answered, available, remaining, target }: DeckDue, mastered: number): DeckStats {
  return {
    total,
    due: available.learning + available.review,
    newCount: available.new,
    mastered,
    masteredPercent: total < 1 ? 0 : Math.floor((mastered * 100) / total),
    answeredToday: answered.cards,
    remainingDue: remaining.learning + remaining.review,
    remainingNew: remaining.new,
    target,
  };
}

/** Counts of single decks, each added to all decks above it. By full name. */
export function withDecksAbove(
  rows: readonly { name: string; count: number }[],
): ReadonlyMap<string, number> {
  const counts = new Map<string, number>();
  for (const { name, count } of rows) {
    for (let above: string | undefined = name; above !== undefined; above = parentDeckName(above))
      counts.set(above, (counts.get(above) ?? 0) + count);
  }
  return counts;
}

async function countMastered(reader: CollectionReader): Promise<ReadonlyMap<string, number>> {
  // There is an index for just this condition.
  const rows = await reader.runSelect<{ name: string; count: number }>(
    `SELECT name, (SELECT count(*) FROM cards WHERE did = decks.id AND ivl >= 21) AS count FROM decks`,
  );
  return withDecksAbove(rows);
}

const masteredProvider = loaded((get) => {
  get(collectionChangeCounter);
  return countMastered(get(appDatabaseProvider));
});

/** By full name, so that a parent which is no deck itself has its numbers too. */
export type AllDeckStats = ReadonlyMap<string, DeckStats>;

/** The numbers of all decks at once: as few queries for five hundred decks as for one. */
export const allDeckStatsProvider = atom(
  (get): Loaded<AllDeckStats> => {
    const [due, mastered] = [get(deckDueProvider), get(masteredProvider)];
    const data =
      due.data &&
      mastered.data &&
      new Map([...due.data].map(([name, deck]) => [name, deckStats(deck, mastered.data?.get(name) ?? 0)]));
    return { data, error: due.error ?? mastered.error, isLoading: due.isLoading || mastered.isLoading };
  },
  (_get, set) => {
    set(deckDueProvider);
    set(masteredProvider);
  },
);

/** The numbers of one deck; all zero for a deck that is not there. */
export const deckStatsProvider = keyed((deckId: DeckId) =>
  atom(
    (get): Loaded<DeckStats> => {
      const { data, ...state } = get(allDeckStatsProvider);
      const name = findDeckNode(get(deckListProvider).roots, deckId)?.deck.name;
      return { ...state, data: data && ((name && data.get(name)) || noDeckStats) };
    },
    (_get, set) => set(allDeckStatsProvider),
  ),
);
