import { beforeEach, expect, it, vi } from "vitest";
import type { AppDatabase } from "../../core/db/AppDatabase";
import { provideDatabase } from "../../core/db/appDatabaseProvider";
import { DeckRepository } from "../../core/db/DeckRepository";
import { type DeckId, defaultDeckId } from "../../core/db/ids";
import { openTestCollection } from "../../core/db/openTestCollection";
import { type Container, createContainer } from "../../core/state/createContainer";
import type { LoadedAtom } from "../../core/state/loaded";
import { clockProvider, preferenceStoreProvider } from "../../core/state/services";
import { fixedClock } from "../../platform/Clock";
import { memoryPreferenceStore } from "../../platform/PreferenceStore";
import { addTestCards } from "../study/addTestCards";
import { deckStatsProvider } from "./deckStats";
import { advancingCoursesProvider, todayDeckTasksProvider } from "./deckStudyPlan";

const now = new Date("2026-03-09T10:00:00").getTime();
const thisMorning = "2026-03-09T08:00:00";
let database: AppDatabase;
let app: Container;

const createDeck = (name: string) =>
  database.runInDatabaseTransaction((transaction) => DeckRepository.createDeck(transaction, { name, now }));
const forget = (name: string) =>
  database.runInDatabaseTransaction((transaction) =>
    transaction.runStatement("DELETE FROM decks WHERE name = ?", [name]),
  );
const cards = (did: DeckId, count: number, parts: Parameters<typeof addTestCards>[1][number] = {}) =>
  addTestCards(
    database,
    Array.from({ length: count }, () => ({ did, ...parts })),
  );
const due = { queue: 2, type: 2, due: 0, ivl: 3 };
const mastered = { queue: 2, type: 2, due: now, ivl: 21 };

async function shown<Data>(of: LoadedAtom<Data>): Promise<Data> {
  const stop = app.sub(of, () => {});
  await vi.waitFor(() => expect(app.get(of)).toMatchObject({ isLoading: false, data: expect.anything() }));
  stop();
  return app.get(of).data as Data;
}

beforeEach(async () => {
  database = await openTestCollection();
  app = createContainer([
    provideDatabase(database),
    clockProvider.provide(fixedClock(now)),
    preferenceStoreProvider.provide(memoryPreferenceStore()),
  ]);
});

it("counts a deck with the decks below it, and follows every change", async () => {
  const [english, verbs] = [await createDeck("English"), await createDeck("English::Verbs")];
  await cards(english, 2, due);
  await cards(verbs, 1, mastered);
  await cards(verbs, 4);
  expect(await shown(deckStatsProvider(english))).toMatchObject({
    total: 7,
    due: 2,
    newCount: 4,
    mastered: 1,
    masteredPercent: 14,
  });
  await cards(verbs, 1, mastered);
  expect(await shown(deckStatsProvider(english))).toMatchObject({ total: 8, mastered: 2 });
  expect(await shown(deckStatsProvider(99 as DeckId))).toMatchObject({ total: 0, masteredPercent: 0 });
});

it("plans the day by top-level deck: what is due, what is new, what was studied, the rest", async () => {
  const names = ["Rest", "Studied", "New", "Due", "Due::more", "Many due", "Empty"];
  const [rest, studied, fresh, few, more, many] = (await Promise.all(names.map(createDeck))) as DeckId[];
  await cards(rest!, 30, mastered);
  await cards(studied!, 2, { ...mastered, reviews: [thisMorning] });
  await cards(fresh!, 50);
  await cards(few!, 1, due);
  await cards(more!, 2, due);
  await cards(many!, 4, due);
  const tasks = await shown(todayDeckTasksProvider);
  expect(tasks.map(({ name, reviewedToday, target }) => [name, reviewedToday, target])).toEqual([
    ["Many due", 0, 4],
    ["Due", 0, 3],
    ["New", 0, 20],
    ["Studied", 2, 2],
    ["Rest", 0, 20],
  ]);
});

it("lets a deck stand for itself when nothing of the plan is above it", async () => {
  const orphan = await createDeck("A::B::C");
  for (const missing of ["A", "A::B"]) await forget(missing);
  const below = [orphan, await createDeck("Default::English"), await createDeck("A::B::C::D")];
  for (const deck of [...below, defaultDeckId]) await cards(deck, 1);
  const tasks = await shown(todayDeckTasksProvider);
  expect(tasks.map(({ name, newCount }) => [name, newCount]).sort()).toEqual([
    ["A::B::C", 2],
    ["Default::English", 1],
  ]);
});

it("shows a course from its first mastered or due card until all are mastered", async () => {
  const [fresh, begun, further, finished] = await Promise.all(
    ["Fresh", "Begun", "Further", "Done"].map(createDeck),
  );
  await cards(fresh!, 3);
  await cards(begun!, 3, due);
  await cards(further!, 1, mastered);
  await cards(further!, 1);
  await cards(finished!, 2, mastered);
  const courses = await shown(advancingCoursesProvider);
  expect(courses.map(({ name, percent }) => [name, percent])).toEqual([
    ["Further", 50],
    ["Begun", 0],
  ]);
});
