import type { AnkiCard } from "../../core/db/AnkiCard";
import { type DeckConfig, studyPaces } from "../../core/db/DeckConfig";
import { laterByDays } from "../../core/text/days";
import { longestInterval } from "./exam";
import { memoryState } from "./memoryState";
import { type Rating, ratings } from "./Rating";
import { type Card, Scheduler, State } from "./Scheduler";

const firstDueSecond = 100_000;

export interface Review {
  rating: Rating;
  options: DeckConfig;
  /** The time of the card's last entry in the review log, if there is one. */
  lastReview?: number;
  now: number;
}

/** Calculates the next state of a stored card after a rating. */
export function nextReview(card: AnkiCard, { rating, options, lastReview, now }: Review): Card {
  const { memory, step } = memoryState(card);
  // Imported cards have no review log. Without a last review, they would count as forgotten, and a right
  // answer would give them an interval of years.
  const assumedLastReview = memory && laterByDays(dueTime(card, now), -Math.max(1, card.ivl));
  const maxInterval = longestInterval(options, now);
  const next = schedulerForDeckConfig(options, maxInterval).reviewCard(
    { state: stateOf(card), step, memory, lastReview: lastReview ?? assumedLastReview, due: now },
    rating,
    { now, random: () => randomOf(card) },
  );
  if (next.interval === undefined) return next;
  const interval = Math.max(next.interval, Math.min(minInterval(stateOf(card), options), maxInterval));
  return { ...next, interval, due: laterByDays(now, interval) };
}

/** The minimum interval that the deck's options set for a card that leaves its steps, in days. */
function minInterval(state: State, { newConfig, lapseConfig }: DeckConfig): number {
  return {
    [State.learning]: newConfig.ints[0] ?? 1,
    [State.relearning]: lapseConfig.minInt,
    [State.review]: 1,
  }[state];
}

/** A day number from an older collection cannot be converted, so it counts as now. */
const dueTime = ({ due }: AnkiCard, now: number) => (due < firstDueSecond ? now : due * 1000);

/** The next state for each rating, for the labels of the buttons. */
export function previewRatings(
  { card, options, lastReview }: Pick<Review, "options" | "lastReview"> & { card: AnkiCard },
  now: number,
): Record<Rating, Card> {
  const preview = (rating: Rating) => [rating, nextReview(card, { rating, options, lastReview, now })];
  return Object.fromEntries(ratings.map(preview)) as Record<Rating, Card>;
}

function schedulerForDeckConfig(
  { retention, newConfig, lapseConfig }: DeckConfig,
  maximumInterval: number,
): Scheduler {
  const steps = (minutes: readonly number[]) => (minutes.length > 0 ? minutes : undefined);
  return new Scheduler({
    desiredRetention: studyPaces[retention].desiredRetention,
    learningSteps: steps(newConfig.delays),
    relearningSteps: steps(lapseConfig.delays),
    maximumInterval,
  });
}

function stateOf({ type }: Pick<AnkiCard, "type">): State {
  return type === State.review || type === State.relearning ? type : State.learning;
}

/**
 * A pseudorandom number from 0 to below 1. It stays the same until the next review, so that a button gives
 * exactly the interval that it shows.
 */
function randomOf({ id, reps }: Pick<AnkiCard, "id" | "reps">): number {
  let mixed = Math.imul((id % 2 ** 32) ^ Math.imul(reps + 1, 0x9e3779b1), 0x85ebca6b);
  mixed = Math.imul(mixed ^ (mixed >>> 13), 0xc2b2ae35);
  return ((mixed ^ (mixed >>> 16)) >>> 0) / 2 ** 32;
}
