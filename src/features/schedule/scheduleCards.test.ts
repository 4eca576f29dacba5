import { beforeEach, expect, it } from "vitest";
import { type DeckConfig, deckConfig } from "../../core/db/DeckConfig";
import { DeckRepository } from "../../core/db/DeckRepository";
import type { AppDatabase } from "../../core/db/engine/AppDatabase";
import { type CardId, type DeckConfigId, type DeckId, defaultDeckId } from "../../core/db/ids";
import { openTestCollection } from "../../core/db/setup/openTestCollection";
import { memoryPreferenceStore } from "../../platform/PreferenceStore";
import { addTestCards } from "./addTestCards";
import { loadDeckDue } from "./deckDue";
import { allDecks } from "./decksToday";
import { Rating } from "./Rating";
import { studyLimitsFromPreferences } from "./StudyLimits";
import { type DaysStudy, type ExtendedStudyConfig, scheduleCards } from "./scheduleCards";
import { reviewJobs, submitReview } from "./submitReview";

const now = new Date("2026-03-09T10:00:00").getTime();
const nextDay = new Date("2026-03-10T04:00:00").getTime() / 1000;
const days = (count: number) => now / 1000 + count * 86_400;
let database: AppDatabase;

const limitsOf = (preferences = {}) => studyLimitsFromPreferences(memoryPreferenceStore(preferences));
const schedule = async (study: Partial<DaysStudy> = {}) => {
  const usual = { deckId: defaultDeckId, limits: limitsOf(), now, random: () => 0 };
  const { cardIds, countKeptBack } = await scheduleCards(database, { ...usual, ...study });
  return { cardIds, ...(await countKeptBack()) };
};
const limited = (newCards: number, reviews: number) =>
  limitsOf({ study_limit_global_new: newCards, study_limit_global_review: reviews });

const setOptions = (
  newCards: Partial<DeckConfig["newConfig"]>,
  reviews: Partial<DeckConfig["revConfig"]> = {},
) => {
  const { newConfig, revConfig, ...usual } = deckConfig({ id: 1 as DeckConfigId });
  const options = {
    ...usual,
    newConfig: { ...newConfig, ...newCards },
    revConfig: { ...revConfig, ...reviews },
  };
  return database.runInDatabaseTransaction((transaction) =>
    DeckRepository.saveDeckOptions(transaction, { id: defaultDeckId, options, now }),
  );
};

beforeEach(async () => {
  database = await openTestCollection(reviewJobs);
});

it("starts with learning steps, then due reviews, then new cards, each by due time", async () => {
  await addTestCards(database, [
    { queue: 0, due: 5 },
    { queue: 2, due: days(-1) },
    { queue: 3, due: days(7) },
    { queue: 0, due: 3 },
    { queue: 2, due: 19_000 },
    { queue: 2, due: nextDay - 1 },
    { queue: 2, due: nextDay },
    { queue: 1, due: days(-1) },
    { queue: -1, due: 0 },
    { queue: 4, due: 0 },
    { queue: 0, due: 0, did: 9 as DeckId },
  ]);
  expect(await schedule()).toEqual({
    cardIds: [8, 3, 5, 2, 6, 4, 1],
    remainingNewCount: 0,
    remainingReviewCount: 0,
  });
});

it("shuffles only the most urgent reviews if the learner wants a random order", async () => {
  await addTestCards(
    database,
    [1, 2, 3, 4].map((day) => ({ queue: 2, due: days(-day) })),
  );
  const study = { limits: limited(0, 3), order: "random" } as const;
  expect((await schedule(study)).cardIds).toEqual([3, 2, 4]);
});

it("finds new and learning cards after any number of reviews that are not due", async () => {
  const later = Array.from({ length: 1200 }, () => ({ queue: 2, due: days(5) }));
  await addTestCards(database, [...later, { queue: 0 }, { queue: 1 }]);
  expect((await schedule()).cardIds).toEqual([1202, 1201]);
});

it("limits reviews and new cards, and counts those that are left; 0 allows none", async () => {
  const reviews = Array.from({ length: 5 }, () => ({ queue: 2, due: days(-1) }));
  await addTestCards(database, [...reviews, {}, {}, {}]);
  expect(await schedule({ limits: limited(2, 5) })).toMatchObject({
    cardIds: [1, 2, 3, 4, 5, 6, 7],
    remainingNewCount: 1,
    remainingReviewCount: 0,
  });
  expect(await schedule({ limits: limited(0, 0) })).toEqual({
    cardIds: [],
    remainingNewCount: 3,
    remainingReviewCount: 5,
  });
});

it("applies the deck's own limits, minus what was answered today in it and its subdecks", async () => {
  const usual = deckConfig({ id: 1 as DeckConfigId });
  const options = {
    ...usual,
    newConfig: { ...usual.newConfig, perDay: 5 },
    revConfig: { ...usual.revConfig, perDay: 7 },
  };
  const [french, verbs] = await database.runInDatabaseTransaction(async (transaction) => [
    await DeckRepository.createDeck(transaction, { name: "French", now, options }),
    await DeckRepository.createDeck(transaction, { name: "French::Verbs", now }),
  ]);
  const answered = (did: DeckId, type: number) => ({
    ...{ did, queue: 2, due: days(9), reviews: [{ at: "2026-03-09T08:00:00", type }] },
  });
  await addTestCards(database, [
    ...[answered(french!, 0), answered(verbs!, 0), answered(verbs!, 1)],
    ...[answered(defaultDeckId, 0), answered(defaultDeckId, 1)],
    ...Array.from({ length: 20 }, () => ({ did: verbs! })),
    ...Array.from({ length: 6 }, () => ({ did: french!, queue: 2, due: days(-1) })),
  ]);
  const { cardIds, ...remaining } = await schedule({ deckId: french! });
  expect(cardIds).toHaveLength(3 + 6);
  expect(remaining).toEqual({ remainingNewCount: 17, remainingReviewCount: 0 });
});

it("applies the limits of subdecks, and fills up with cards of others", async () => {
  const usual = deckConfig({ id: 1 as DeckConfigId });
  const options = { ...usual, newConfig: { ...usual.newConfig, perDay: 2 } };
  const [top, verbs, nouns] = await database.runInDatabaseTransaction(async (transaction) => [
    await DeckRepository.createDeck(transaction, { name: "French", now }),
    await DeckRepository.createDeck(transaction, { name: "French::Verbs", now, options }),
    await DeckRepository.createDeck(transaction, { name: "French::Nouns", now }),
  ]);
  await addTestCards(database, [
    ...Array.from({ length: 30 }, () => ({ did: verbs! })),
    ...Array.from({ length: 4 }, () => ({ did: nouns! })),
  ]);
  const expected = { cardIds: [1, 2, 31, 32, 33, 34], remainingNewCount: 28 };
  expect(await schedule({ deckId: top! })).toMatchObject(expected);
  expect(await schedule({ deckId: undefined })).toMatchObject(expected);
  expect(await schedule({ deckId: undefined, limits: limited(4, 0) })).toMatchObject({
    cardIds: [1, 2, 31, 32],
  });
});

it("takes new cards round-robin from all courses, and continues that in the next session", async () => {
  const [words, kana, heap] = await database.runInDatabaseTransaction(async (transaction) => [
    await DeckRepository.createDeck(transaction, { name: "Words::Verbs", now }),
    await DeckRepository.createDeck(transaction, { name: "Kana", now }),
    await DeckRepository.createDeck(transaction, { name: "Heap", now }),
  ]);
  const cards = (did: DeckId, places: number[]) => places.map((due) => ({ did, due }));
  await addTestCards(database, [
    ...cards(words!, [98, 99, 100, 101, 102]),
    ...cards(kana!, [2, 1]),
    ...cards(heap!, [0, 0, 0, 0, 0]),
  ]);
  const study = { deckId: undefined, limits: limited(9, 200) };
  const options = deckConfig({ id: 1 as DeckConfigId });
  const { cardIds } = await schedule(study);
  expect(cardIds).toEqual([1, 7, 8, 2, 6, 9, 3, 10, 4]);
  for (const cardId of cardIds.slice(0, 4))
    await submitReview(database, { cardId, rating: Rating.easy, answerMs: 0, options, now });
  expect((await schedule(study)).cardIds).toEqual(cardIds.slice(4));
});

it("holds back a deck's new cards while a limit holds back its due reviews, as home shows", async () => {
  const [french, verbs, piano] = await database.runInDatabaseTransaction(async (transaction) => [
    await DeckRepository.createDeck(transaction, { name: "French", now }),
    await DeckRepository.createDeck(transaction, { name: "French::Verbs", now }),
    await DeckRepository.createDeck(transaction, { name: "Piano", now }),
  ]);
  const overdue = (did: DeckId, day: number) => ({ did, type: 2, queue: 2, due: days(-day) });
  await addTestCards(database, [
    ...[{ did: french! }, { did: verbs! }, { did: piano! }],
    ...[overdue(piano!, 9), overdue(verbs!, 2), overdue(verbs!, 1)],
  ]);
  const both = async (reviews: number, deckId?: DeckId) => {
    const limits = limited(20, reviews);
    const { cardIds, ...kept } = await schedule({ deckId, limits });
    const name = deckId === undefined ? allDecks : "French";
    const { remaining } = (await loadDeckDue(database, { limits, now })).get(name)!;
    expect(remaining.toRepeat + remaining.new).toBe(cardIds.length);
    return { cardIds, ...kept };
  };
  expect(await both(2)).toEqual({ cardIds: [4, 5, 3], remainingNewCount: 2, remainingReviewCount: 1 });
  expect(await both(1, french!)).toMatchObject({ cardIds: [5] });
  expect(await both(3)).toMatchObject({ cardIds: [4, 5, 6, 1, 3, 2] });
  // With a limit of 0, the learner wants no reviews at all, and still gets new cards.
  expect(await both(0)).toMatchObject({ cardIds: [1, 3, 2] });
  const extended = { mode: "extraNewCards" } as const;
  expect((await schedule({ deckId: french!, extended, limits: limited(20, 1) })).cardIds).toEqual([1, 2]);
});

it.each<[ExtendedStudyConfig, number[]]>([
  [{ mode: "reviewAhead", aheadDays: 3 }, [4, 5]],
  [{ mode: "reviewAhead" }, [4]],
  [{ mode: "extraNewCards", extraNewCount: 2 }, [1, 2]],
  [{ mode: "extraNewCards" }, [1, 2, 3]],
  [{ mode: "forgottenAndStarred" }, [3, 7, 9, 6]],
  // With `random` always 0, shuffling rotates the order by one.
  [{ mode: "cramMode" }, [2, 3, 7, 9, 4, 5, 6, 1]],
])("selects cards for extra study: %o", async (extended, expected) => {
  await addTestCards(database, [
    { queue: 0, due: 1 },
    { queue: 0, due: 2 },
    { queue: 0, due: 3, flags: 1 },
    { queue: 2, due: 19_000 },
    { queue: 2, due: days(2) },
    { queue: 2, due: days(4), lapses: 1 },
    { queue: 3, due: 4 },
    { queue: -1, lapses: 9 },
    { queue: 1, due: 5, reviews: [{ at: "2026-03-09T09:00:00", type: 0, ease: 1 }] },
  ]);
  expect((await schedule({ extended, limits: limited(0, 0) })).cardIds).toEqual(expected);
});

it("takes one card of each note if the others would be buried, and fills up with other notes", async () => {
  await setOptions({ bury: true }, { bury: true });
  await addTestCards(database, [{ type: 2, queue: 2, due: days(-1) }, {}, {}, {}, {}, {}, {}]);
  await database.runInDatabaseTransaction((transaction) =>
    transaction.runStatement("UPDATE cards SET nid = id / 2 WHERE id < 7"),
  );
  // Notes 0 (a review), 1 (two new cards), 2 (two), 3 (one), and 7.
  expect(await schedule({ limits: limited(3, 9) })).toMatchObject({ cardIds: [1, 2, 4, 6] });
  expect(await schedule()).toEqual({
    cardIds: [1, 2, 4, 6, 7],
    remainingNewCount: 0,
    remainingReviewCount: 0,
  });
  await database.runInDatabaseTransaction((transaction) =>
    transaction.runStatement("UPDATE cards SET nid = 0 WHERE id = 2"),
  );
  expect((await schedule()).cardIds).toEqual([1, 3, 4, 6, 7]);
});

it("counts a note once if its cards are in different decks", async () => {
  await setOptions({ bury: true }, { bury: true });
  const piano = await database.runInDatabaseTransaction((transaction) =>
    DeckRepository.createDeck(transaction, { name: "Piano", now }),
  );
  const overdue = { type: 2, queue: 2, due: days(-1) };
  await addTestCards(database, [overdue, { ...overdue, did: piano }]);
  await database.runInDatabaseTransaction((transaction) =>
    transaction.runStatement("UPDATE cards SET nid = 1"),
  );
  expect((await schedule({ deckId: undefined })).cardIds).toEqual([1]);
  expect((await loadDeckDue(database, { limits: limitsOf(), now })).get(allDecks)?.remaining.review).toBe(1);
});

it.each([
  [false, false],
  [true, false],
  [false, true],
  [true, true],
])(
  "has as many cards as home shows, and does not count buried ones as held back (%s, %s)",
  async (buryNew, buryReviews) => {
    await setOptions({ bury: buryNew }, { bury: buryReviews });
    // Notes with two cards each, in all combinations of states.
    const states = [0, 1, 2, 3];
    const cards = states.flatMap((one) => states.flatMap((other) => [one, other]));
    await addTestCards(
      database,
      cards.map((state) => ({ type: state, queue: state, due: days(-1) })),
    );
    await database.runInDatabaseTransaction((transaction) =>
      transaction.runStatement("UPDATE cards SET nid = (id + 1) / 2"),
    );
    const { cardIds, ...kept } = await schedule();
    const { remaining } = (await loadDeckDue(database, { limits: limitsOf(), now })).get("Default")!;
    const count = (...wanted: number[]) => cardIds.filter((id) => wanted.includes(cards[id - 1]!)).length;
    expect(remaining).toMatchObject({ learning: count(1, 3), review: count(2), new: count(0) });
    expect(kept).toEqual({ remainingNewCount: 0, remainingReviewCount: 0 });

    const extended = { mode: "extraNewCards", extraNewCount: 4 } as const;
    const notes = (await schedule({ extended })).cardIds.map((id) => Math.ceil(id / 2));
    expect(notes).toHaveLength(4);
    expect(new Set(notes).size).toBe(buryNew ? 4 : 3);
  },
);

it("shuffles a deck's new cards if its options say so, always in the same order", async () => {
  await setOptions({ perDay: 60, order: 1 });
  await addTestCards(
    database,
    Array.from({ length: 60 }, (_, due) => ({ id: (1_790_000_000_000 + due) as CardId, due })),
  );
  const all = (await schedule({ limits: limited(60, 0) })).cardIds;
  expect(new Set(all).size).toBe(60);
  const steps = all.slice(1).map((id, index) => id - all[index]!);
  expect(new Set(steps).size).toBeGreaterThan(20);
  expect((await schedule({ limits: limited(20, 0) })).cardIds).toEqual(all.slice(0, 20));
});
