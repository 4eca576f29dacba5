import { atom } from "../../../core/state/atom";
import type { Loaded } from "../../../core/state/loaded";
import { deckDueProvider } from "./deckDueProvider";
import { allDecks, type DeckDue } from "./due";

/** All decks together, as the home tab's goal card shows them. */
export interface TodayGoal {
  readonly totalCards: number;
  /** Cards answered today. */
  readonly doneCount: number;
  readonly goalCount: number;
  readonly dueCount: number;
  readonly learningCount: number;
  readonly newCount: number;
  /** Whole, from 0 to 100. */
  readonly percent: number;
}

function todayGoal({ total, answered, remaining, target }: DeckDue): TodayGoal {
  const doneCount = Math.min(answered.cards, target);
  return {
    totalCards: total,
    doneCount,
    goalCount: target,
    dueCount: remaining.review,
    learningCount: remaining.learning,
    newCount: remaining.new,
    percent: target === 0 ? 100 : Math.floor((doneCount * 100) / target),
  };
}

export const todayGoalProvider = atom(
  (get): Loaded<TodayGoal> => {
    const { data, ...state } = get(deckDueProvider);
    const together = data?.get(allDecks);
    return { ...state, data: together && todayGoal(together) };
  },
  (_get, set) => set(deckDueProvider),
);
