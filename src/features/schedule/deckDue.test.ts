import { beforeEach, describe, expect, it } from "vitest";
import { deckConfig } from "../../core/db/DeckConfig";
import { DeckRepository } from "../../core/db/DeckRepository";
import type { AppDatabase } from "../../core/db/engine/AppDatabase";
import { type DeckConfigId, type DeckId, defaultDeckId } from "../../core/db/ids";
import { openTestCollection } from "../../core/db/setup/openTestCollection";
import { memoryPreferenceStore } from "../../platform/PreferenceStore";
import { addTestCards } from "./addTestCards";
import { loadDeckDue } from "./deckDue";
import { allDecks, readDecksToday } from "./decksToday";
import { studyLimitsFromPreferences } from "./StudyLimits";
import { scheduleCards } from "./scheduleCards";

const now = new Date("2026-03-09T10:00:00").getTime();
const nextDay = new Date("2026-03-10T04:00:00").getTime() / 1000;
let database: AppDatabase;

const createDeck = (name: string, perDay?: { new: number; reviews: number }) =>
  database.runInDatabaseTransaction((transaction) => {
    const config = deckConfig({ id: 1 as DeckConfigId });
    const options = perDay && {
      ...config,
      newConfig: { ...config.newConfig, perDay: perDay.new },
      revConfig: { ...config.revConfig, perDay: perDay.reviews },
    };
    return DeckRepository.createDeck(transaction, { name, now, options });
  });
const dueOf = async (name: string, preferences = {}) => {
  const limits = studyLimitsFromPreferences(memoryPreferenceStore(preferences));
  return (await loadDeckDue(database, { limits, now })).get(name);
};
const newCards = (did: DeckId, count: number) => Array.from({ length: count }, () => ({ did }));

beforeEach(async () => {
  database = await openTestCollection();
});

it("counts cards in learning steps, and reviews that are due before the study day ends", async () => {
  const dues = [0, 19_000, 99_999, 100_000, now / 1000, nextDay - 1, nextDay, nextDay + 86_400];
  const cards = [-3, -2, -1, 0, 1, 2, 3, 4].flatMap((queue) =>
    dues.map((due) => ({ did: defaultDeckId, queue, due })),
  );
  await addTestCards(database, cards);
  const { available, total } = (await dueOf("Default"))!;
  expect(total).toBe(cards.length);
  expect(available.new).toBe(dues.length);
  expect(available.toRepeat).toBe(2 * dues.length + 6);
  expect(available.review).toBe(6);
});

it("includes subdecks, and has counts for a missing parent deck, too", async () => {
  const verbs = await createDeck("Lang::Verbs");
  const language = await createDeck("Language");
  await database.runInDatabaseTransaction((transaction) =>
    transaction.runStatement("DELETE FROM decks WHERE name = 'Lang'"),
  );
  await addTestCards(database, [...newCards(verbs, 2), ...newCards(language, 1)]);
  expect((await dueOf("Lang"))?.available.new).toBe(2);
  expect((await dueOf("Lang::Verbs"))?.available.new).toBe(2);
  expect((await dueOf("Default"))?.total).toBe(0);
});

describe("daily limits", () => {
  const answered = { queue: 1, type: 1, reviews: [{ at: "2026-03-09T08:00:00", type: 0 }] };

  it("shrink by the cards answered today, so that the day's goal stays the same", async () => {
    await addTestCards(database, [...newCards(defaultDeckId, 30), answered, answered, answered]);
    const due = (await dueOf("Default"))!;
    expect(due.answered).toBe(3);
    expect(due.remaining).toEqual({ new: 17, learning: 3, review: 0, toRepeat: 3 });
    expect(due.target).toBe(20);
    expect((await dueOf(allDecks))?.target).toBe(20);
  });

  it.each<[string, { new: number; reviews: number } | undefined, object, number]>([
    ["the global one", undefined, { study_limit_global_new: 25 }, 25],
    ["the deck's own options", { new: 5, reviews: 9 }, {}, 5],
    ["options above the global limit", { new: 50, reviews: 500 }, {}, 20],
    ["options of 0", { new: 0, reviews: 0 }, {}, 0],
    ["a global limit of 0", { new: 5, reviews: 9 }, { study_limit_global_new: 0 }, 0],
  ])("use the smallest: %s", async (_, perDay, preferences, expected) => {
    await addTestCards(database, newCards(await createDeck("French", perDay), 40));
    expect((await dueOf("French", preferences))?.remaining.new).toBe(expected);
  });

  it("include all subdecks, and cards of other decks replace those that a subdeck's limit holds back", async () => {
    const decks = { A: 30, "A::B": 5, "A::B::C": 9, "A::D": undefined, "A::E": 0 };
    for (const [name, limit] of Object.entries(decks)) {
      const perDay = limit === undefined ? undefined : { new: limit, reviews: limit };
      await addTestCards(database, newCards(await createDeck(name, perDay), name === "A" ? 1 : 40));
    }
    const newOf = async (name: string) => (await dueOf(name, { study_limit_global_new: 25 }))?.remaining.new;
    expect(await Promise.all(["A::E", "A::D", "A::B::C", "A::B", "A", allDecks].map(newOf))).toEqual([
      ...[0, 25, 5, 5, 25, 25],
    ]);
    const answeredBelow = { ...answered, did: (await createDeck("A::B::F")) as DeckId };
    await addTestCards(database, Array(4).fill(answeredBelow));
    expect(await Promise.all(["A::B::C", "A::B", "A"].map(newOf))).toEqual([1, 1, 21]);
  });

  it("use the entry of a deck if it is smaller", async () => {
    const deck = await createDeck("French", { new: 9, reviews: 9 });
    await addTestCards(database, newCards(deck, 40));
    const entry = JSON.stringify({ x: 1, [deck]: { newLimit: 3, reviewLimit: null } });
    expect((await dueOf("French", { study_limit_deck_map: entry }))?.remaining.new).toBe(3);
    expect((await dueOf("French", { study_limit_deck_map: "{" }))?.remaining.new).toBe(9);
  });
});

it("does not count extra study towards the limits", async () => {
  const at = (time: string, type: number, isExtra = false) => ({ at: `2026-03-09T${time}`, type, isExtra });
  await addTestCards(database, [
    { reviews: [at("08:00", 0, true), at("08:10", 0)] },
    { reviews: [at("08:00", 0), at("08:10", 0, true)] },
    { reviews: [at("08:00", 1, true), at("08:10", 2)] },
    { reviews: [at("08:00", 1)] },
  ]);
  const [deck] = await readDecksToday(database, now);
  expect(deck).toMatchObject({ answered: 4, answeredNew: 1, answeredReview: 1 });
});

it("counts each card once a day, and as new only on its first day", async () => {
  await addTestCards(database, [
    {
      reviews: [
        { at: "2026-03-09T00:00:00", type: 0 },
        { at: "2026-03-09T00:10:00", type: 0 },
      ],
    },
    {
      reviews: [
        { at: "2026-03-08T23:00:00", type: 0 },
        { at: "2026-03-09T09:00:00", type: 0 },
      ],
    },
    { reviews: ["2026-03-09T09:00:00", { at: "2026-03-09T09:10:00", type: 2 }] },
    { reviews: ["2026-03-08T23:59:59"] },
    // One was deleted and imported again, the other one was reset by another program.
    { reps: 1, reviews: ["2025-03-08T10:00:00", { at: "2026-03-09T08:00:00", type: 0 }] },
    { reps: 9, reviews: [{ at: "2026-03-09T08:00:00", type: 0 }] },
    // Logged while the clock was ahead.
    { reviews: ["2031-01-01T12:00:00"] },
  ]);
  const [deck] = await readDecksToday(database, now);
  expect(deck).toMatchObject({ answered: 5, answeredNew: 3, answeredReview: 1 });
});

it("counts as many cards as a session has, for many decks and notes with many cards", async () => {
  const usual = deckConfig({ id: 1 as DeckConfigId });
  const { newConfig, revConfig } = usual;
  const options = {
    ...usual,
    newConfig: { ...newConfig, bury: true },
    revConfig: { ...revConfig, bury: true, perDay: 12 },
  };
  const ids = await database.runInDatabaseTransaction(async (transaction) => {
    const deckIds = [await DeckRepository.createDeck(transaction, { name: "Long", now, options })];
    for (let course = 0; course < 5; course += 1)
      for (const lesson of ["", "::a", "::b", "::c", "::d"])
        deckIds.push(
          await DeckRepository.createDeck(transaction, { name: `${course}${lesson}`, now, options }),
        );
    return deckIds;
  });
  const [long] = ids;
  const cards = ids.slice(1).flatMap((did, deck) =>
    Array.from({ length: 50 + deck }, (_, place) => {
      const isNew = (place * 7 + deck) % 5 > 1;
      const due = isNew ? (place * 31) % 50 : now / 1000 - 86_400 * ((place * 13) % 9);
      return isNew ? { did, due } : { did, due, type: 2, queue: 2 };
    }),
  );
  await addTestCards(database, [...cards, ...newCards(long!, 50)]);
  await database.runInDatabaseTransaction(async (transaction) => {
    await transaction.runStatement("UPDATE cards SET nid = id / (1 + did % 4 * 9)");
    // In this deck, forty-five cards of a single note come before the other notes.
    await transaction.runStatement(
      "UPDATE cards SET nid = iif(id % 50 < 45, -1, -id), due = id % 50 WHERE did = ?",
      [long!],
    );
  });
  const limits = studyLimitsFromPreferences(memoryPreferenceStore({ study_limit_global_review: 30 }));
  const dues = await loadDeckDue(database, { limits, now });
  const names = (await DeckRepository.getAllDecks(database)).filter(({ id }) => ids.includes(id));
  const counts = await Promise.all(
    [{ name: allDecks, id: undefined }, ...names].map(async ({ name, id: deckId }) => {
      const { cardIds } = await scheduleCards(database, { deckId, limits, now, random: () => 0 });
      const { toRepeat, new: newCount } = dues.get(name)!.remaining;
      return [name, toRepeat + newCount, cardIds.length];
    }),
  );
  expect(counts.filter(([, counted, scheduled]) => counted !== scheduled)).toEqual([]);
  expect(counts).toHaveLength(27);
});
