import { expect, it, vi } from "vitest";
import { provideDatabase } from "../../../core/db/appDatabaseProvider";
import { deleteItems } from "../../../core/db/batchOperations";
import type { CardId, DeckId, NotetypeId } from "../../../core/db/ids";
import { openTestCollection } from "../../../core/db/setup/openTestCollection";
import { atom } from "../../../core/state/atom";
import { createContainer } from "../../../core/state/createContainer";
import { addTestCards, type TestCard } from "../../schedule/addTestCards";
import { type CardQuery, countCards, findCards, findCardsAmong } from "../findCards";
import { adjacentCardsProvider } from "./adjacentCardsProvider";
import { cardList } from "./cardList";

const [verbs, irregular, nouns] = [10, 11, 12] as DeckId[];

async function openWith(cards: readonly TestCard[]) {
  const database = await openTestCollection();
  await database.runInDatabaseTransaction((transaction) =>
    transaction.runStatements(
      `INSERT INTO decks (id, name, mtime_secs, usn, common, kind)
      VALUES (?, ?, 0, 0, x'', x'')`,
      [
        [verbs!, "Verbs"],
        [irregular!, "Verbs::Irregular"],
        [nouns!, "Verbs and nouns"],
      ],
    ),
  );
  await addTestCards(database, cards);
  return database;
}

it.each<{ query: Partial<CardQuery>; finds: number[] }>([
  { query: {}, finds: [6, 5, 4, 3, 2, 1] },
  { query: { deckId: verbs }, finds: [3, 2, 1] },
  { query: { deckId: verbs, ownCardsOnly: true }, finds: [2, 1] },
  { query: { deckId: 99 as DeckId }, finds: [] },
  { query: { cardType: 2 }, finds: [4, 2] },
  { query: { deckId: verbs, cardType: 2, searchText: "GEHEN" }, finds: [2] },
  { query: { searchText: "übung" }, finds: [4] },
  { query: { searchText: "ПРИВЕТ" }, finds: [5] },
  { query: { searchText: "q&a <1" }, finds: [4] },
  { query: { searchText: "g%n" }, finds: [3, 2] },
  { query: { searchText: "ich gehe" }, finds: [6] },
  { query: { searchText: "std::map" }, finds: [6] },
])("finds $finds with $query", async ({ query, finds }) => {
  const database = await openWith([
    { did: verbs, fields: ["sein", "to be"] },
    { did: verbs, type: 2, fields: ["<b>gehen</b>", "to go"] },
    { did: irregular, fields: ["to go", "ging, gegangen"] },
    { did: nouns, type: 2, fields: ["die Übung", "exercise, Q&amp;A &lt;1 h"] },
    { did: nouns, fields: ["Привет", "hello"] },
    { fields: ["ich <b>gehe</b>", "I go, {{c1::std:&#58;map}}"] },
  ]);
  const fullQuery = { searchText: "", ...query };
  expect(await findCards(database, fullQuery, { limit: 10 })).toEqual(finds);
  expect(await countCards(database, fullQuery)).toBe(finds.length);
  const all = [6, 5, 4, 3, 2, 1] as CardId[];
  expect((await findCardsAmong(database, fullQuery, all)).sort().reverse()).toEqual(finds);
});

async function openList(count: number) {
  // Some cards have no note type. The list must include them, or a shorter page would look like its end.
  const database = await openWith(
    Array.from({ length: count }, (_, index) => ({
      did: verbs,
      ...(index % 7 === 0 && { mid: 99 as NotetypeId }),
    })),
  );
  const query = atom<CardQuery>({ searchText: "" });
  const { list, total, loadNextPage } = cardList(query);
  const app = createContainer([provideDatabase(database)]);
  app.sub(list, () => {});
  app.sub(total, () => {});
  const waitForList = () =>
    vi.waitUntil(() => {
      const { data, isLoading } = app.get(list);
      const count = app.get(total);
      return !isLoading && !count.isLoading && data && { ...data, total: count.data };
    });
  return { database, app, query, waitForList, loadNextPage };
}

it("loads page by page until the end, and has the total from the start", async () => {
  const { app, waitForList, loadNextPage } = await openList(65);
  expect(await waitForList()).toMatchObject({ total: 65, hasMore: true, items: { length: 30 } });
  // A second call while a page is loading does nothing.
  await Promise.all([app.set(loadNextPage), app.set(loadNextPage)]);
  expect(await waitForList()).toMatchObject({ hasMore: true, items: { length: 60 } });
  await app.set(loadNextPage);
  const all = await waitForList();
  expect(all).toMatchObject({ total: 65, hasMore: false });
  expect(all.items.map((item) => item.card.id)).toEqual(Array.from({ length: 65 }, (_, index) => 65 - index));
});

it("keeps its length when cards change, and restarts for another search", async () => {
  const { database, app, query, waitForList, loadNextPage } = await openList(100);
  await waitForList();
  await app.set(loadNextPage);
  await database.runInDatabaseTransaction((transaction) =>
    deleteItems(transaction, { cards: [100, 99] as CardId[] }),
  );
  await vi.waitUntil(async () => (await waitForList()).total === 98);
  const after = await waitForList();
  expect(after.items).toHaveLength(60);
  expect(after.items[0]?.card.id).toBe(98);

  app.set(query, { searchText: "front 1" });
  await vi.waitUntil(async () => (await waitForList()).total === 11);
  expect((await waitForList()).items.map((item) => item.card.id)).toEqual([
    19, 18, 17, 16, 15, 14, 13, 12, 11, 10, 1,
  ]);
});

it.each<{ query: Partial<CardQuery>; previous?: number; next?: number }>([
  { query: {}, previous: 6, next: 4 },
  { query: { cardType: 2 }, previous: 7, next: 3 },
  { query: { searchText: "front 5" } },
])("finds $previous before and $next after card 5 with $query", async ({ query, previous, next }) => {
  const database = await openWith(Array.from({ length: 7 }, (_, index) => ({ type: index % 4 })));
  const app = createContainer([provideDatabase(database)]);
  const adjacent = adjacentCardsProvider({ cardId: 5 as CardId, query: { searchText: "", ...query } });
  app.sub(adjacent, () => {});
  expect(await vi.waitUntil(() => app.get(adjacent).data)).toEqual({ previous, next });
});
