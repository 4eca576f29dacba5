/*
 * Checks the scheduler against fixed numbers: how ratings change a card's memory, how it moves
 * through minute steps into intervals in days, how these are varied, and which parameters are
 * refused. Most cases build a card, pass it through `review` with a fixed clock and a fixed
 * `random`, and compare the card that comes back. The `memory` tests mostly call `nextMemory`
 * directly, so steps and random variation play no part there.
 */
import { describe, expect, it, vi } from "vitest";
import { Rating, ratings } from "./Rating";
import {
  type Card,
  checkParameters,
  defaultParameters,
  Scheduler,
  type SchedulerOptions,
  State,
} from "./Scheduler";

const now = Date.UTC(2026, 2, 9, 12);
const day = 86_400_000;
const minute = 60_000;

const newCard: Card = { state: State.learning, step: 0, due: now };
/**
 * When `daysAgo` equals `stability`, the probability of recall is exactly 90 % at `now`.
 */
const aReview = (stability: number, daysAgo: number): Card => ({
  state: State.review,
  step: 0,
  memory: { stability, difficulty: 5 },
  lastReview: now - daysAgo * day,
  due: now,
});
const review = (card: Card, rating: Rating, options?: SchedulerOptions, random = () => 0.5) =>
  new Scheduler(options).reviewCard(card, rating, { now, random });

describe("memory", () => {
  const scheduler = new Scheduler();

  it("has the expected forgetting curve and initial difficulties", () => {
    // The decay is -0.2, so the factor is 0.9 ** -5 - 1.
    expect(scheduler.factor).toBeCloseTo(0.6935087808430285, 15);
    // An empty object has no memory, so each rating takes the path for a first review. Again gives
    // 7.0114 - e^0 + 1 = 7.0114.
    const first = ratings.map((rating) => scheduler.nextMemory({}, rating, now).difficulty.toFixed(4));
    expect(first).toEqual(["7.0114", "6.2431", "4.8846", "2.4824"]);
  });

  it.each([
    { stability: 10, days: 33 },
    { stability: 30, days: 91 },
  ])(
    "gives a card with a stability of $stability days an interval of $days days if it is known when due",
    ({ stability, days }) => {
      const memory = scheduler.nextMemory(aReview(stability, stability), Rating.good, now);
      // At the default retention of 0.9 the curve cancels out, so the interval is the stability
      // rounded to whole days.
      expect(scheduler.nextInterval(memory.stability)).toBe(days);
    },
  );

  it("gains little stability from a second good answer on the same day, and loses none", () => {
    const once = scheduler.nextMemory({}, Rating.good, now);
    expect(once.stability).toBeCloseTo(3.2602, 4);
    const twice = scheduler.nextMemory({ memory: once, lastReview: now - 10 * minute }, Rating.good, now);
    // The same-day formula multiplies 3.2602 by about 1.0847.
    expect(twice.stability).toBeCloseTo(3.5362, 4);
    const firm = { memory: { stability: 5000, difficulty: 5 }, lastReview: now };
    // At 5000 days the same-day factor would be about 0.38. For good and easy it is raised to 1,
    // so the stability stays as it was.
    expect(scheduler.nextMemory(firm, Rating.good, now).stability).toBe(5000);
  });

  it("counts study days, which do not end at midnight", () => {
    const at = (time: string) => new Date(`2026-03-${time}`).getTime();
    const lastReview = at("09T08:05");
    const later = (time: string) =>
      scheduler.nextMemory({ memory: { stability: 1, difficulty: 5 }, lastReview }, Rating.good, at(time));
    // Both times are one study day after the review, although the first is five minutes short of
    // 24 hours.
    expect(later("10T08:00")).toEqual(later("10T23:00"));
    expect(later("10T00:01")).toEqual(later("09T23:59"));
    // At 03:59 it is still the study day of the review, so the same-day formula applies. At 04:01
    // a day has passed, and the larger gain of a real recall counts.
    expect(later("10T04:01").stability).toBeGreaterThan(later("10T03:59").stability);
  });

  it("stays within its bounds for any ratings and intervals", () => {
    let seed = 7;
    const random = () => {
      // A fixed seed repeats the same sequence in every run, so a failure can be reproduced. The
      // result stays below 1, which keeps the rating index within 0 to 3.
      seed = (seed * 48271) % 2147483647;
      return seed / 2147483647;
    };
    let card = newCard;
    let time = now;
    for (let count = 0; count < 5000; count += 1) {
      card = scheduler.reviewCard(card, ratings[Math.floor(random() * 4)]!, { now: time, random });
      expect(card.memory!.stability).toBeGreaterThan(0);
      expect(card.memory!.difficulty).toBeGreaterThanOrEqual(1);
      expect(card.memory!.difficulty).toBeLessThanOrEqual(10);
      expect(card.due).toBeGreaterThan(time);
      expect(card.due).toBeLessThanOrEqual(time + 36_500 * day);
      // Some reviews are early or late, or come after the clock was set back.
      time += Math.round((card.due - time) * (random() * 2.2 - 0.2));
    }
  });
});

describe("steps", () => {
  // Takes memory and last review from `aReview`, so only the state and step decide the outcome.
  const onStep = (state: State, step: number): Card => ({ ...aReview(3, 0), state, step });

  // The last three values are the expected state, step and minutes. The defaults are 1 and 10
  // minutes for learning, and 10 for relearning. Hard on the first step waits for the mean of the
  // first two, (1 + 10) / 2 = 5.5, or 1.5 times a single step, 10 * 1.5 = 15.
  it.each<[string, Card, Rating, SchedulerOptions, State, number, number]>([
    ["a new card, again", newCard, Rating.again, {}, State.learning, 0, 1],
    ["a new card, hard", newCard, Rating.hard, {}, State.learning, 0, 5.5],
    ["a new card, hard, one step", newCard, Rating.hard, { learningSteps: [10] }, State.learning, 0, 15],
    ["a new card, good", newCard, Rating.good, {}, State.learning, 1, 10],
    ["the last step, hard", onStep(State.learning, 1), Rating.hard, {}, State.learning, 1, 10],
    ["the last step, again", onStep(State.learning, 1), Rating.again, {}, State.learning, 0, 1],
    ["a review, again", aReview(10, 10), Rating.again, {}, State.relearning, 0, 10],
    ["relearning, hard", onStep(State.relearning, 0), Rating.hard, {}, State.relearning, 0, 15],
    ["steps that were shortened, again", onStep(State.learning, 5), Rating.again, {}, State.learning, 0, 1],
  ])("%s", (_, card, rating, options, state, step, minutes) => {
    expect(review(card, rating, options)).toMatchObject({ state, step, due: now + minutes * minute });
  });

  // In these cases `nextStep` returns `undefined`. A step index beyond a shortened list does so
  // for hard, while again still restarts at the first step.
  it.each<[string, Card, Rating, SchedulerOptions]>([
    ["a new card, easy", newCard, Rating.easy, {}],
    ["the last learning step, good", onStep(State.learning, 1), Rating.good, {}],
    ["the only relearning step, good", onStep(State.relearning, 0), Rating.good, {}],
    ["steps that were shortened, hard", onStep(State.learning, 5), Rating.hard, {}],
    ["no learning steps, again", newCard, Rating.again, { learningSteps: [] }],
    ["no relearning steps, again", aReview(10, 10), Rating.again, { relearningSteps: [] }],
  ])("are left for an interval in days: %s", (_, card, rating, options) => {
    const reviewed = review(card, rating, options);
    expect(reviewed.state).toBe(State.review);
    expect(reviewed.due - now).toBeGreaterThanOrEqual(day);
  });
});

it("varies an interval at random, up to the maximum", () => {
  const card = aReview(10, 10);
  const days = (random: number, options?: SchedulerOptions) =>
    (review(card, Rating.good, options, () => random).due - now) / day;
  // The interval is 33 days before variation, and the spread is 3.625, so the range is 29 to 37.
  // The middle value gives round(0.5 * 9 + 29) = 34.
  expect([days(0), days(0.5), days(0.999)]).toEqual([29, 34, 38]);
  // The maximum is applied again after the random pick, which would otherwise round to 31 here.
  expect(days(0.999, { maximumInterval: 30 })).toBe(30);
});

it.each(["2026-03-28T23:30", "2026-10-25T00:10"])(
  "schedules a card for the same time of a later day, even if the clocks change: %s",
  (moment) => {
    // Must come before the dates are made, because a time without an offset is read in the local
    // zone.
    vi.stubEnv("TZ", "Europe/Berlin");
    const start = new Date(moment);
    // With a memory but no `lastReview`, recall counts as 0. The interval becomes 46 days, long
    // enough to cross the clock change.
    const learnt = { state: State.learning, step: 1, due: 0, memory: { stability: 1, difficulty: 5 } };
    const { due, interval } = new Scheduler().reviewCard(learnt, Rating.good, {
      now: start.getTime(),
      random: () => 0,
    });
    expect(interval).toBeGreaterThan(0);
    // `setDate` moves the calendar date and keeps the local time, unlike adding multiples of 24
    // hours.
    start.setDate(start.getDate() + interval!);
    expect(new Date(due).toString()).toBe(start.toString());
    vi.unstubAllEnvs();
  },
);

it("rejects parameters of the wrong number or size", () => {
  expect(() => checkParameters(defaultParameters.slice(1))).toThrow("Expected 21 parameters, got 20.");
  // NaN fails both comparisons of the range check, so it is reported like a value that is too
  // large. The expected text needs to be only a part of the message.
  expect(() => checkParameters(defaultParameters.with(4, 11).with(20, Number.NaN))).toThrow(
    "One or more parameters are out of bounds:\nparameters[4] = 11 is out of bounds: (1, 10)\nparameters[20] = NaN",
  );
});
