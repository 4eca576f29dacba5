/*
 * Tests the options page's state functions and the saving of a deck. The first part needs no
 * database: it parses steps and names, and follows how the exam limits the intervals. The second
 * saves through `saveDeck` into a new collection and loads the result again, at a fixed time or
 * some days later. The last test covers the choice of a parent that may not exist yet.
 */
import { beforeEach, describe, expect, it } from "vitest";
import { provideDatabase } from "../../../core/db/appDatabaseProvider";
import { DeckRepository } from "../../../core/db/DeckRepository";
import type { AppDatabase } from "../../../core/db/engine/AppDatabase";
import type { DeckId } from "../../../core/db/ids";
import { openTestCollection } from "../../../core/db/setup/openTestCollection";
import { type Container, createContainer } from "../../../core/state/createContainer";
import { clockProvider } from "../../../core/state/services";
import { laterByDays } from "../../../core/text/days";
import { fixedClock } from "../../../platform/Clock";
import { createDeck, ensureDeck, typedDeckName } from "../deckActions";
import {
  type CreateDeckState,
  deckConfigForScenario,
  findInvalidSteps,
  loadDeckForEditing,
  newDeck,
  parseSteps,
  saveDeck,
  withExamDays,
  withPace,
  withScenario,
} from "./deckForm";

// One invalid piece makes the whole result `undefined`, even though the 5 in "10m 1h 5" is valid.
// Empty text also gives `undefined`, but has no piece to report.
it.each([
  ["1 10", [1, 10], []],
  ["1, 10", [1, 10], []],
  ["  5   15 ", [5, 15], []],
  ["10m 1h 5", undefined, ["10m", "1h"]],
  ["1.5 3", undefined, ["1.5"]],
  ["", undefined, []],
])("parses the steps %j as %j, and reports %j", (text, steps, invalidSteps) => {
  expect(parseSteps(text)).toEqual(steps);
  expect(findInvalidSteps(text)).toEqual(invalidSteps);
});

// Empty parts between the colons are dropped. If nothing is left, the result is empty even with a
// parent, so that a subdeck cannot take its parent's name.
it.each([
  [" Verbs ", "English", "English::Verbs"],
  ["Verbs:: Irregular", undefined, "Verbs::Irregular"],
  ["::Verbs::", "English", "English::Verbs"],
  [" :: ", "English", ""],
])("turns the name %j under the parent %s into %j", (typed, parent, name) => {
  expect(typedDeckName(typed, parent)).toBe(name);
});

/**
 * Without an offset, this is local time.
 */
const now = Date.parse("2026-03-09T10:00");
const inDays = (examDays: number) => ({ examDays, now });

describe("the exam", () => {
  const exam = withScenario(newDeck(), { scenario: "shortTermExam", now });
  const longest = (state: CreateDeckState) => state.config.revConfig.maxIvl;

  // The limit is the lower of the days and the previous limit: 12 of 12 and 30, but 30 of 60 and
  // 30. For 0 days the same state object comes back, which `toBe` checks.
  it("limits the intervals", () => {
    expect(exam.config.newConfig).toMatchObject({ perDay: 50, delays: [1, 5, 10] });
    expect(longest(exam)).toBe(30);
    expect(longest(withExamDays(exam, inDays(12)))).toBe(12);
    expect(longest(withExamDays(exam, inDays(60)))).toBe(30);
    expect(withExamDays(exam, inDays(0))).toBe(exam);
  });

  // The 2 on the way to 25 has already cut the limit to 2. With `exam` as the state before typing,
  // the result is min(25, 30) = 25. Without it, it would stay at 2.
  it("does not limit them by a half-typed number", () => {
    const halfTyped = withExamDays(exam, inDays(2));
    expect(longest(withExamDays(halfTyped, inDays(25), exam))).toBe(25);
  });

  it("keeps its days and all other options when the pace changes", () => {
    const solid = withPace(exam, "solid");
    const { config } = exam;
    expect(solid).toEqual({ ...exam, config: { ...config, retention: "solid", desiredRetention: 0.95 } });
  });
});

describe("saving a deck", () => {
  let database: AppDatabase;
  let app: Container;
  // Fields that a test leaves out come from a new deck. Without an `editingDeckId`, this creates a
  // deck.
  const save = (state: Partial<CreateDeckState>) => app.set(saveDeck, { ...newDeck(), ...state });
  const decks = () => DeckRepository.getAllDecks(database);
  const load = (id: DeckId, at = now) => loadDeckForEditing(database, { id, now: at });
  const countOptions = async () =>
    (await database.runSelect<{ count: number }>("SELECT count(*) AS count FROM deck_config"))[0]?.count;

  beforeEach(async () => {
    database = await openTestCollection();
    app = createContainer([provideDatabase(database), clockProvider.provide(fixedClock("2026-03-09T10:00"))]);
  });

  it("stores the deck with options of its own", async () => {
    const outcome = await save({ name: " Verbs ", parentDeckName: "English" });
    const id = outcome.ok ? outcome.value : (0 as DeckId);
    expect(await load(id)).toMatchObject({
      editingDeckId: id,
      name: "Verbs",
      parentDeckName: "English",
      config: { ...deckConfigForScenario(), id, mod: expect.any(Number) },
    });
  });

  it("stores neither a deck nor options if the name is refused", async () => {
    await save({ name: "Math" });
    // Names that differ only in case count as the same deck.
    expect(await save({ name: "math" })).toMatchObject({ ok: false });
    expect(await save({ name: " " })).toMatchObject({ ok: false, error: { en: "Enter a deck name" } });
    expect((await decks()).map((deck) => deck.name)).toEqual(["Default", "Math"]);
    // Still one row, so the refused saves left no options behind.
    expect(await countOptions()).toBe(1);
  });

  it("changes name, parent and options together, or nothing", async () => {
    await save({ name: "C", parentDeckName: "A::B" });
    // Saving C also created its parents A and A::B. The decks come sorted by name, so the third is
    // A::B::C.
    const [, , edited] = await decks();
    const state = await load(edited!.id);
    const changed = { ...state, config: { ...state.config, maxTaken: 15 } };
    // A::b collides with A::B. The changed `maxTaken` must then not be stored either, which the
    // next load checks.
    expect(await save({ ...changed, name: "b", parentDeckName: "A" })).toMatchObject({ ok: false });
    expect(await load(edited!.id)).toEqual(state);
    expect(await save({ ...changed, name: "D" })).toMatchObject({ ok: true });
    expect(await load(edited!.id)).toMatchObject({
      name: "D",
      parentDeckName: "A::B",
      config: { maxTaken: 15 },
    });
  });

  it("adds no options to a deck that is only renamed", async () => {
    const made = await app.set(createDeck, { name: "A" });
    const state = await load(made.ok ? made.value : (0 as DeckId));
    // The spread keeps `config` and `loadedConfig` the same object, by which `saveDeck` sees that
    // the options are unchanged.
    expect(await save({ ...state, name: "B" })).toMatchObject({ ok: true });
    expect((await decks()).map(({ name, conf }) => [name, conf])).toEqual([
      ["B", 1],
      ["Default", 1],
    ]);
  });

  // Both decks start with the same options. Saving changed ones for A must give A its own, and
  // leave B at the default maximum.
  it("does not change other decks that shared the options", async () => {
    const made = await Promise.all(["A", "B"].map((name) => app.set(createDeck, { name })));
    const [a, b] = made.map((outcome) => (outcome.ok ? outcome.value : (0 as DeckId)));
    const state = await load(a!);
    await save(withExamDays(withScenario(state, { scenario: "shortTermExam", now }), inDays(12)));
    expect(await load(a!)).toMatchObject({
      examDays: 12,
      config: { revConfig: { maxIvl: 12 } },
    });
    // The exam day is stored, not the number of days: 12 days less the 10 that have passed leaves
    // 2.
    expect((await load(a!, laterByDays(now, 10))).examDays).toBe(2);
    const afterExam = await load(a!, laterByDays(now, 12));
    expect(afterExam.examDays).toBeUndefined();
    // After the exam, its limit of 12 no longer counts. The new one starts from the default
    // maximum, so 60 days give 60 and not 12.
    expect(withExamDays(afterExam, inDays(60)).config.revConfig.maxIvl).toBe(60);
    expect((await load(b!)).config.revConfig.maxIvl).toBe(36_500);
  });
});

it("creates a missing parent when the learner chooses it", async () => {
  const database = await openTestCollection();
  const app = createContainer([provideDatabase(database)]);
  const outcome = await app.set(ensureDeck, { id: -1 as DeckId, name: "Lang" });
  // If the deck were refused, the expected id would be `false` and match no deck.
  expect(await DeckRepository.getAllDecks(database)).toContainEqual(
    expect.objectContaining({ name: "Lang", id: outcome.ok && outcome.value }),
  );
  // Another id comes back as it is, although this test made no deck 7.
  expect(await app.set(ensureDeck, { id: 7 as DeckId, name: "Else" })).toEqual({ ok: true, value: 7 });
});
