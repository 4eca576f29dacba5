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

/** A top-level deck on the home tab. */
interface HomeDeck {
  readonly deckId: DeckId;
  readonly name: string;
  readonly stats: DeckDue;
}

/** What to study in a deck today. */
export interface HomeDeckTask extends HomeDeck {
  /** Today's goal in cards. If there is nothing to do today, up to 20 of the deck's cards. */
  readonly target: number;
}

/** A deck that the learner has started, but not finished. */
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
      // Due cards come first, then new ones, then decks that were studied today, then the rest.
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

function computeFromHomeDecks<Result>(compute: (decks: readonly HomeDeck[]) => Result) {
  return atom(
    (get): Loaded<Result> => {
      const { roots, hasLoaded, error } = get(deckListProvider);
      const dues = get(deckDueProvider);
      const data = hasLoaded && dues.data ? compute(homeDecks(flattenDeckTree(roots), dues.data)) : undefined;
      return { data, error: error ?? dues.error, isLoading: dues.isLoading };
    },
    async (_get, set) => {
      await Promise.all([set(deckListProvider), set(deckDueProvider)]);
    },
  );
}

export const todayDeckTasksProvider = computeFromHomeDecks(deckStudyPlan);
export const advancingCoursesProvider = computeFromHomeDecks(advancingCourses);
