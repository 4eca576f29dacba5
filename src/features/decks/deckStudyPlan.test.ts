import { beforeEach, expect, it } from "vitest";
import { type DeckId, defaultDeckId } from "../../core/db/ids";
import { learntPercent, masteredPercent, nothingDue } from "../schedule/deckDue";
import { deckStatsProvider } from "./deckStats";
import { advancingCoursesProvider, todayDeckTasksProvider } from "./deckStudyPlan";
import { now, openTestDecks } from "./openTestDecks";

const thisMorning = "2026-03-09T08:00:00";
const due = { queue: 2, type: 2, due: 0, ivl: 3 };
const mastered = { queue: 2, type: 2, due: now, ivl: 21 };
let { createDeck, deleteDeckRow, addCards, waitForData } = {} as Awaited<ReturnType<typeof openTestDecks>>;

beforeEach(async () => {
  ({ createDeck, deleteDeckRow, addCards, waitForData } = await openTestDecks());
});

it("counts a deck with its subdecks, and updates with every change", async () => {
  const [english, verbs] = [await createDeck("English"), await createDeck("English::Verbs")];
  await addCards(english, 2, due);
  await addCards(verbs, 1, mastered);
  await addCards(verbs, 4);
  const stats = await waitForData(deckStatsProvider(english));
  expect(stats).toMatchObject({ total: 7, available: { review: 2, new: 4 }, mastered: 1 });
  expect(masteredPercent(stats)).toBe(14);
  await addCards(verbs, 1, mastered);
  expect(await waitForData(deckStatsProvider(english))).toMatchObject({ total: 8, mastered: 2 });
  expect(await waitForData(deckStatsProvider(99 as DeckId))).toBe(nothingDue);
  expect(masteredPercent(nothingDue)).toBe(0);
});

it("sorts top-level decks: due cards first, then new ones, then decks studied today, then the rest", async () => {
  const names = ["Rest", "Studied", "New", "Due", "Due::more", "Many due", "Empty"];
  const [rest, studied, fresh, few, more, many] = (await Promise.all(names.map(createDeck))) as DeckId[];
  await addCards(rest!, 30, mastered);
  await addCards(studied!, 2, { ...mastered, reviews: [thisMorning] });
  await addCards(fresh!, 50);
  await addCards(few!, 1, due);
  await addCards(more!, 2, due);
  await addCards(many!, 4, due);
  const tasks = await waitForData(todayDeckTasksProvider);
  expect(tasks.map(({ name, stats, target }) => [name, stats.answered, target])).toEqual([
    ["Many due", 0, 4],
    ["Due", 0, 3],
    ["New", 0, 20],
    ["Studied", 2, 2],
    ["Rest", 0, 20],
  ]);
});

it("lists a subdeck by itself if its parents are missing, or are the default deck", async () => {
  const orphan = await createDeck("A::B::C");
  for (const missing of ["A", "A::B"]) await deleteDeckRow(missing);
  const below = [orphan, await createDeck("Default::English"), await createDeck("A::B::C::D")];
  for (const deck of [...below, defaultDeckId]) await addCards(deck, 1);
  const tasks = await waitForData(todayDeckTasksProvider);
  expect(tasks.map(({ name, stats }) => [name, stats.available.new]).sort()).toEqual([
    ["C", 2],
    ["English", 1],
  ]);
});

it("lists a deck as in progress from its first mastered or due card until all are mastered", async () => {
  const [fresh, begun, further, finished] = await Promise.all(
    ["Fresh", "Begun", "Further", "Done"].map(createDeck),
  );
  await addCards(fresh!, 3);
  await addCards(begun!, 3, due);
  await addCards(further!, 1, mastered);
  await addCards(further!, 1);
  await addCards(finished!, 2, mastered);
  const courses = await waitForData(advancingCoursesProvider);
  expect(courses.map(({ name, stats }) => [name, learntPercent(stats)])).toEqual([
    ["Begun", 100],
    ["Further", 50],
  ]);
});
