import type { AnkiDeck } from "../../core/db/AnkiDeck";
import { flattenDeckTree } from "../../core/db/buildDeckTree";
import type { DeckId } from "../../core/db/ids";
import { atom } from "../../core/state/atom";
import type { Loaded } from "../../core/state/loaded";
import { isDefaultDeck, parentDeckName } from "../../core/text/deckNames";
import { deckListProvider } from "./deckListProvider";
import { type AllDeckStats, allDeckStatsProvider, noDeckStats } from "./deckStats";

/** Today's work in one top-level deck. */
export interface HomeDeckTask {
  readonly deckId: DeckId;
  readonly name: string;
  /** Among the top-level decks; it chooses icon and colour, which so stay with the deck. */
  readonly position: number;
  readonly reviewedToday: number;
  readonly target: number;
  /** Both before the daily limits. */
  readonly dueCount: number;
  readonly newCount: number;
}

/** A top-level deck that has been begun and is not finished. */
export interface HomeCourseProgress {
  readonly deckId: DeckId;
  readonly name: string;
  /** As for a task, so that a deck looks the same in both. */
  readonly position: number;
  readonly total: number;
  readonly mastered: number;
  readonly due: number;
  /** Whole, from 0 to 100. */
  readonly percent: number;
}

/**
 * The decks that the home tab speaks of. The default deck and filtered ones are none of them, and what lies below
 * such a deck, or below a parent that is missing, stands for itself.
 */
function homeDeckCandidates(decks: readonly AnkiDeck[]): AnkiDeck[] {
  const courses = decks.filter((deck) => !isDefaultDeck(deck) && deck.dyn !== 1);
  const names = new Set(courses.map((deck) => deck.name));
  const isBelowAnother = ({ name }: AnkiDeck) => {
    for (let above = parentDeckName(name); above !== undefined; above = parentDeckName(above))
      if (names.has(above)) return true;
    return false;
  };
  return courses.filter((deck) => !isBelowAnother(deck));
}

function deckStudyPlan(decks: readonly AnkiDeck[], allStats: AllDeckStats): HomeDeckTask[] {
  return homeDeckCandidates(decks)
    .map(({ id, name }, position) => {
      const stats = allStats.get(name) ?? noDeckStats;
      const { answeredToday, remainingDue, remainingNew } = stats;
      const task: HomeDeckTask = {
        deckId: id,
        name,
        position,
        reviewedToday: answeredToday,
        target: stats.target || Math.min(stats.total, 20),
        dueCount: stats.due,
        newCount: stats.newCount,
      };
      // First what is due, then what is new, then what was studied today, then the rest.
      const priority = [remainingDue, remainingNew, answeredToday, 1].findIndex((count) => count > 0);
      return { task, total: stats.total, priority, size: [stats.due, remainingNew][priority] ?? 0 };
    })
    .filter(({ total }) => total > 0)
    .sort((a, b) => a.priority - b.priority || b.size - a.size || a.task.deckId - b.task.deckId)
    .map(({ task }) => task);
}

function advancingCourses(decks: readonly AnkiDeck[], allStats: AllDeckStats): HomeCourseProgress[] {
  return homeDeckCandidates(decks)
    .map(({ id, name }, position): HomeCourseProgress => {
      const { total, mastered, due, masteredPercent } = allStats.get(name) ?? noDeckStats;
      return { deckId: id, name, position, total, mastered, due, percent: masteredPercent };
    })
    .filter(({ total, mastered, due }) => (mastered > 0 || due > 0) && mastered < total)
    .sort((a, b) => b.percent - a.percent || a.deckId - b.deckId);
}

function ofAllDecks<Result>(make: (decks: readonly AnkiDeck[], allStats: AllDeckStats) => Result) {
  return atom(
    (get): Loaded<Result> => {
      const { roots, hasLoaded, error } = get(deckListProvider);
      const stats = get(allDeckStatsProvider);
      const data = hasLoaded && stats.data ? make(flattenDeckTree(roots), stats.data) : undefined;
      return { data, error: error ?? stats.error, isLoading: stats.isLoading };
    },
    (_get, set) => {
      set(deckListProvider);
      set(allDeckStatsProvider);
    },
  );
}

export const todayDeckTasksProvider = ofAllDecks(deckStudyPlan);
export const advancingCoursesProvider = ofAllDecks(advancingCourses);
