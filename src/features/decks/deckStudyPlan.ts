import type { AnkiDeck } from "../../core/db/AnkiDeck";
import { flattenDeckTree } from "../../core/db/buildDeckTree";
import type { DeckId } from "../../core/db/ids";
import { atom } from "../../core/state/atom";
import type { Loaded } from "../../core/state/loaded";
import { ownDeckName } from "../../core/text/deckNames";
import { type DeckDue, learntPercent, nothingDue } from "../schedule/deckDue";
import { deckDueProvider } from "../schedule/deckDueProvider";
import { deckListProvider } from "./deckListProvider";
import { topDecks } from "./topDecks";

/** A top-level deck, as the home tab speaks of it. */
interface HomeDeck {
  readonly deckId: DeckId;
  readonly name: string;
  readonly stats: DeckDue;
}

/** Today's work in a deck. */
export interface HomeDeckTask extends HomeDeck {
  /** The day's goal, or, when there is nothing to do today, some of its cards. */
  readonly target: number;
}

/** A deck that has been begun and is not finished. */
export type HomeCourseProgress = HomeDeck;

function homeDecks(decks: readonly AnkiDeck[], dues: ReadonlyMap<string, DeckDue>): HomeDeck[] {
  return topDecks(decks).map(({ id, name }) => ({
    deckId: id,
    name: ownDeckName(name),
    stats: dues.get(name) ?? nothingDue,
  }));
}

function deckStudyPlan(decks: readonly HomeDeck[]): HomeDeckTask[] {
  return decks
    .filter(({ stats }) => stats.total > 0)
    .map((deck) => {
      const { target, total, answered, available, remaining } = deck.stats;
      // First what is due, then what is new, then what was studied today, then the rest.
      const priority = [remaining.toRepeat, remaining.new, answered, 1].findIndex((count) => count > 0);
      return {
        task: { ...deck, target: target || Math.min(total, 20) },
        priority,
        size: [available.toRepeat, remaining.new][priority] ?? 0,
      };
    })
    .sort((a, b) => a.priority - b.priority || b.size - a.size || a.task.deckId - b.task.deckId)
    .map(({ task }) => task);
}

function advancingCourses(decks: readonly HomeDeck[]): HomeCourseProgress[] {
  return decks
    .filter(({ stats: { total, mastered, available } }) => {
      const isBegun = mastered > 0 || available.toRepeat > 0;
      return isBegun && mastered < total;
    })
    .sort((a, b) => learntPercent(b.stats) - learntPercent(a.stats) || a.deckId - b.deckId);
}

function ofHomeDecks<Result>(make: (decks: readonly HomeDeck[]) => Result) {
  return atom(
    (get): Loaded<Result> => {
      const { roots, hasLoaded, error } = get(deckListProvider);
      const dues = get(deckDueProvider);
      const data = hasLoaded && dues.data ? make(homeDecks(flattenDeckTree(roots), dues.data)) : undefined;
      return { data, error: error ?? dues.error, isLoading: dues.isLoading };
    },
    async (_get, set) => {
      await Promise.all([set(deckListProvider), set(deckDueProvider)]);
    },
  );
}

export const todayDeckTasksProvider = ofHomeDecks(deckStudyPlan);
export const advancingCoursesProvider = ofHomeDecks(advancingCourses);
