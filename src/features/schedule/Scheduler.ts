import { daysBetween, laterByDays, studyDayOf } from "../../core/text/days";
import { Rating } from "./Rating";

/** The numbers are those of the column `type`. A new card counts as learning. */
export const State = { learning: 1, review: 2, relearning: 3 } as const;

export type State = (typeof State)[keyof typeof State];

/** What the scheduler knows about a card's place in the learner's memory. */
export interface Memory {
  /** Days until the probability of recall has dropped to 90 %. */
  readonly stability: number;
  /** 1 to 10. */
  readonly difficulty: number;
}

/** A card's data for the scheduler. All times are epoch milliseconds. */
export interface Card {
  readonly state: State;
  /** The index of its learning or relearning step. Unused in review. */
  readonly step: number;
  /** Missing before the first review. */
  readonly memory?: Memory;
  readonly lastReview?: number;
  readonly due: number;
  /** The interval after a review, in days. Not all of them have 24 hours, since clocks change. */
  readonly interval?: number;
}

export interface SchedulerOptions {
  /** In minutes. */
  readonly learningSteps?: readonly number[];
  readonly relearningSteps?: readonly number[];
  /** In days. */
  readonly maximumInterval?: number;
  /** The probability of recall at which a card is due. */
  readonly desiredRetention?: number;
  readonly parameters?: readonly number[];
}

/** The 21 weights of FSRS-6. */
export const defaultParameters: readonly number[] = [
  0.2172, 1.1771, 3.2602, 16.1507, 7.0114, 0.57, 2.0966, 0.0069, 1.5261, 0.112, 1.0178, 1.849, 0.1133, 0.3127,
  2.2934, 0.2191, 3.0004, 0.7536, 0.3332, 0.1437, 0.2,
];

const parameterBounds: readonly (readonly [lower: number, upper: number])[] = [
  [0.001, 100],
  [0.001, 100],
  [0.001, 100],
  [0.001, 100],
  [1, 10],
  [0.001, 4],
  [0.001, 4],
  [0.001, 0.75],
  [0, 4.5],
  [0, 0.8],
  [0.001, 3.5],
  [0.001, 5],
  [0.001, 0.25],
  [0.001, 0.9],
  [0, 4],
  [0, 1],
  [1, 6],
  [0, 2],
  [0, 2],
  [0, 0.8],
  [0.1, 0.8],
];

export function checkParameters(parameters: readonly number[]) {
  if (parameters.length !== parameterBounds.length)
    throw new RangeError(`Expected ${parameterBounds.length} parameters, got ${parameters.length}.`);
  const faults = parameterBounds.flatMap(([lower, upper], index) => {
    const value = parameters[index]!;
    return value >= lower && value <= upper
      ? []
      : [`parameters[${index}] = ${value} is out of bounds: (${lower}, ${upper})`];
  });
  if (faults.length > 0)
    throw new RangeError(["One or more parameters are out of bounds:", ...faults].join("\n"));
}

const minuteMs = 60_000;
const minStability = 0.001;

/** Random variation ("fuzz"), which spreads cards that were learned together over several days. */
const fuzzRanges = [
  { start: 2.5, end: 7, factor: 0.15 },
  { start: 7, end: 20, factor: 0.1 },
  { start: 20, end: Number.POSITIVE_INFINITY, factor: 0.05 },
];

/**
 * The FSRS-6 algorithm. Calculates how a rating changes a card's memory, and when the card is due again. `w`
 * are the parameters, as in the published formulas.
 */
export class Scheduler {
  /** A constant of the forgetting curve. */
  readonly factor: number;
  private readonly decay: number;
  private readonly w: readonly number[];
  private readonly learningSteps: readonly number[];
  private readonly relearningSteps: readonly number[];
  private readonly maximumInterval: number;
  private readonly desiredRetention: number;

  constructor({
    learningSteps = [1, 10],
    relearningSteps = [10],
    maximumInterval = 36_500,
    desiredRetention = 0.9,
    parameters = defaultParameters,
  }: SchedulerOptions = {}) {
    checkParameters(parameters);
    this.w = parameters;
    this.decay = -this.at(20);
    this.factor = 0.9 ** (1 / this.decay) - 1;
    this.learningSteps = learningSteps;
    this.relearningSteps = relearningSteps;
    this.maximumInterval = maximumInterval;
    this.desiredRetention = desiredRetention;
  }

  /** `random` returns numbers from 0 to below 1. */
  reviewCard(card: Card, rating: Rating, { now, random }: { now: number; random: () => number }): Card {
    const memory = this.nextMemory(card, rating, now);
    const step = this.nextStep(card, rating);
    const reviewed = { memory, lastReview: now };
    if (step) return { ...reviewed, state: step.state, step: step.step, due: now + step.minutes * minuteMs };
    const interval = this.fuzz(this.nextInterval(memory.stability), random);
    return { ...reviewed, state: State.review, step: 0, interval, due: laterByDays(now, interval) };
  }

  nextMemory(
    { memory, lastReview }: Pick<Card, "memory" | "lastReview">,
    rating: Rating,
    now: number,
  ): Memory {
    if (!memory) return this.firstMemory(rating);
    // Counts study days, not hours: from one morning to the next is a day, even if it was only 23 hours.
    const days =
      lastReview === undefined
        ? undefined
        : Math.max(0, daysBetween(studyDayOf(lastReview), studyDayOf(now)));
    const stability =
      days === 0
        ? this.sameDayStability(memory, rating)
        : rating === Rating.again
          ? this.stabilityAfterForgetting(memory, this.retrievability(memory, days))
          : this.stabilityAfterRecall(memory, rating, this.retrievability(memory, days));
    return {
      stability: Math.max(stability, minStability),
      difficulty: this.nextDifficulty(memory, rating),
    };
  }

  /** Days until the probability of recall has dropped to the desired one, without random variation. */
  nextInterval(stability: number): number {
    const days = Math.round((stability / this.factor) * (this.desiredRetention ** (1 / this.decay) - 1));
    return Math.min(Math.max(days, 1), this.maximumInterval);
  }

  /** Estimates the memory for a card that an older scheduler has given this interval and ease. */
  memoryFromEase({ interval, ease }: { interval: number; ease: number }): Memory {
    const growth = Math.exp(this.at(8)) * interval ** -this.at(9) * (Math.exp(0.1 * this.at(10)) - 1);
    return { stability: interval, difficulty: asDifficulty(11 - (ease - 1) / growth) };
  }

  private at(index: number): number {
    return this.w[index]!;
  }

  private firstMemory(rating: Rating): Memory {
    return {
      stability: Math.max(this.at(rating - 1), minStability),
      difficulty: this.firstDifficulty(rating),
    };
  }

  private firstDifficulty(rating: Rating): number {
    return asDifficulty(this.at(4) - Math.exp(this.at(5) * (rating - 1)) + 1);
  }

  private nextDifficulty({ difficulty }: Memory, rating: Rating): number {
    const changed = difficulty + ((10 - difficulty) * -this.at(6) * (rating - 3)) / 9;
    return asDifficulty(this.at(7) * this.firstDifficulty(Rating.easy) + (1 - this.at(7)) * changed);
  }

  /** A card that was never reviewed counts as forgotten. */
  private retrievability({ stability }: Memory, days: number | undefined): number {
    return days === undefined ? 0 : (1 + (this.factor * days) / stability) ** this.decay;
  }

  private stabilityAfterRecall({ stability, difficulty }: Memory, rating: Rating, retrievability: number) {
    const hardPenalty = rating === Rating.hard ? this.at(15) : 1;
    const easyBonus = rating === Rating.easy ? this.at(16) : 1;
    const growth =
      Math.exp(this.at(8)) *
      (11 - difficulty) *
      stability ** -this.at(9) *
      (Math.exp((1 - retrievability) * this.at(10)) - 1);
    return stability * (growth * hardPenalty * easyBonus + 1);
  }

  private stabilityAfterForgetting({ stability, difficulty }: Memory, retrievability: number) {
    const longTerm =
      this.at(11) *
      difficulty ** -this.at(12) *
      ((stability + 1) ** this.at(13) - 1) *
      Math.exp((1 - retrievability) * this.at(14));
    return Math.min(longTerm, stability / Math.exp(this.at(17) * this.at(18)));
  }

  private sameDayStability({ stability }: Memory, rating: Rating) {
    const increase = Math.exp(this.at(17) * (rating - 3 + this.at(18))) * stability ** -this.at(19);
    return stability * (rating >= Rating.good ? Math.max(increase, 1) : increase);
  }

  /** The step after this rating, or `undefined` if the card gets an interval in days. */
  private nextStep({ state, step }: Card, rating: Rating): Step | undefined {
    if (state === State.review) {
      const [first] = this.relearningSteps;
      return rating === Rating.again && first !== undefined
        ? { state: State.relearning, step: 0, minutes: first }
        : undefined;
    }
    const steps = state === State.learning ? this.learningSteps : this.relearningSteps;
    const [first, second] = steps;
    const current = steps[step];
    if (first === undefined || rating === Rating.easy) return undefined;
    if (rating === Rating.again) return { state, step: 0, minutes: first };
    if (current === undefined) return undefined;
    if (rating === Rating.good) {
      const next = steps[step + 1];
      return next === undefined ? undefined : { state, step: step + 1, minutes: next };
    }
    if (step > 0) return { state, step, minutes: current };
    return { state, step, minutes: second === undefined ? first * 1.5 : (first + second) / 2 };
  }

  private fuzz(days: number, random: () => number): number {
    if (days < 2.5) return days;
    const delta = fuzzRanges.reduce(
      (sum, { start, end, factor }) => sum + factor * Math.max(Math.min(days, end) - start, 0),
      1,
    );
    const maxDays = Math.min(Math.round(days + delta), this.maximumInterval);
    const minDays = Math.min(Math.max(2, Math.round(days - delta)), maxDays);
    return Math.min(Math.round(random() * (maxDays - minDays + 1) + minDays), this.maximumInterval);
  }
}

interface Step {
  state: State;
  step: number;
  minutes: number;
}

const asDifficulty = (value: number) => Math.min(Math.max(value, 1), 10);
