/*
 * Checks how a card's schedule is converted from days since the creation of the package's
 * collection to epoch seconds, and how a missing memory state is estimated. Each case states only
 * the columns that matter to it and compares only those it lists.
 */
import { expect, it } from "vitest";
import { ankiCard } from "../../../core/db/AnkiCard";
import type { CardId, DeckId, NoteId } from "../../../core/db/ids";
import { importedSchedule, type Schedule } from "./importedSchedule";

const created = 1_600_000_000;
/** Some hours after the start of the day, so that daylight saving time does not move the card to another. */
const onDay1200 = created + 1200 * 86_400 + 4 * 3600;
/**
 * Far above 1,000,000, so it counts as epoch seconds and must come back unchanged.
 */
const moment = 1_700_000_000;
const home = 7 as DeckId;

const cardWith = (parts: Partial<Schedule>) =>
  ankiCard({ id: 1 as CardId, nid: 1 as NoteId, did: 1 as DeckId, ord: 0, ...parts });

// The expected queue is the card's type unless the card is suspended, so type 1 in queue 3 ends in
// queue 1. Day 1200 becomes 1,600,000,000 + 103,680,000 + 14,400 = 1,703,694,400. A new card's
// `due` is a position and is not converted.
it.each<[what: string, there: Partial<Schedule>, here: Partial<Schedule>]>([
  ["a new card keeps its position", { due: 17 }, { queue: 0, due: 17 }],
  [
    "a card in review is due on the same day",
    { type: 2, queue: 2, due: 1200, ivl: 100 },
    { queue: 2, due: onDay1200 },
  ],
  [
    "a card in its learning steps is due at the same minute",
    { type: 1, queue: 1, due: moment },
    { queue: 1, due: moment },
  ],
  [
    "a learning step of more than a day stays one",
    { type: 1, queue: 3, due: 1200 },
    { queue: 1, due: onDay1200 },
  ],
  [
    "a relearning step of more than a day stays one",
    { type: 3, queue: 3, due: 1200, ivl: 4 },
    { queue: 3, due: onDay1200 },
  ],
  ["a buried card is unburied", { type: 2, queue: -2, due: 1200 }, { queue: 2, due: onDay1200 }],
  ["a card that was buried by hand is unburied", { type: 0, queue: -3, due: 5 }, { queue: 0, due: 5 }],
  ["a suspended card stays suspended", { type: 2, queue: -1, due: 1200 }, { queue: -1, due: onDay1200 }],
  [
    "a card in a filtered deck gets its original due day back",
    { type: 2, queue: 2, due: -99_998, odue: 1200, odid: home },
    { queue: 2, due: onDay1200, odue: 0, odid: 0 },
  ],
])("%s", (_what, there, here) => {
  expect(importedSchedule(cardWith(there), created)).toMatchObject(here);
});

it("estimates the memory state of a reviewed card if the package lacks it", () => {
  const review = { type: 2, queue: 2, due: 1200, ivl: 100, factor: 2500 };
  const memoryOf = (parts: Partial<Schedule>) =>
    JSON.parse(importedSchedule(cardWith({ ...review, ...parts }), created).data);
  // The interval of 100 days becomes the stability. With a precision of 0, the difficulty may
  // differ from 5.5 by less than 0.5.
  expect(memoryOf({ data: "{}" })).toMatchObject({ s: 100, d: expect.closeTo(5.5, 0) });
  // An interval of 0 is raised to 1 before the estimate.
  expect(memoryOf({ data: "", ivl: 0 })).toMatchObject({ s: 1 });
  // A stored memory state wins over the estimate, and other keys such as `pos` survive.
  expect(memoryOf({ data: '{"s":42.5,"d":3.5,"pos":9}' })).toMatchObject({ s: 42.5, d: 3.5, pos: 9 });
  // A lower factor means a harder card, so its difficulty must be higher.
  expect(memoryOf({ factor: 1300 }).d).toBeGreaterThan(memoryOf({ factor: 3000 }).d);
});
