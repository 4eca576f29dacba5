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
  /** Of the card's deck. */
  options: DeckConfig;
  /** The card's last entry in the review log, where it has one. */
  lastReview?: number;
  now: number;
}

/** What an answer makes of a stored card. */
export function nextReview(card: AnkiCard, { rating, options, lastReview, now }: Review): Card {
  const { memory, step } = memoryState(card);
  // Imported cards bring no review log. Without a last review they would count as forgotten, and leap ahead by years.
  const assumed = memory && laterByDays(dueTime(card, now), -Math.max(1, card.ivl));
  const longest = longestInterval(options, now);
  const next = schedulerForDeckConfig(options, longest).reviewCard(
    { state: stateOf(card), step, memory, lastReview: lastReview ?? assumed, due: now },
    rating,
    { now, random: () => luckOf(card) },
  );
  if (next.interval === undefined) return next;
  const interval = Math.max(next.interval, Math.min(leastInterval(stateOf(card), options), longest));
  return { ...next, interval, due: laterByDays(now, interval) };
}

/** Days that the deck gives to a card that leaves its steps, at the least. */
function leastInterval(state: State, { newConfig, lapseConfig }: DeckConfig): number {
  return {
    [State.learning]: newConfig.ints[0] ?? 1,
    [State.relearning]: lapseConfig.minInt,
    [State.review]: 1,
  }[state];
}

/** A day number out of an older collection says nothing of when it was. */
const dueTime = ({ due }: AnkiCard, now: number) => (due < firstDueSecond ? now : due * 1000);

/** Where each rating would take the card, for the labels on the buttons. */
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

/** From 0 up to 1, and the same until the card has been reviewed: a button gives the interval that it shows. */
function luckOf({ id, reps }: Pick<AnkiCard, "id" | "reps">): number {
  let mixed = Math.imul((id % 2 ** 32) ^ Math.imul(reps + 1, 0x9e3779b1), 0x85ebca6b);
  mixed = Math.imul(mixed ^ (mixed >>> 13), 0xc2b2ae35);
  return ((mixed ^ (mixed >>> 16)) >>> 0) / 2 ** 32;
}
