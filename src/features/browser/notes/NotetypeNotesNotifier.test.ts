import { expect, it, vi } from "vitest";
import { provideDatabase } from "../../../core/db/appDatabaseProvider";
import type { NotetypeId } from "../../../core/db/ids";
import { StockKind } from "../../../core/db/notetypes/AnkiNotetype";
import { stockNotetypeForKind } from "../../../core/db/setup/buildStockNotetypes";
import { openTestCollection } from "../../../core/db/setup/openTestCollection";
import { createContainer } from "../../../core/state/createContainer";
import { addTestCards } from "../../schedule/addTestCards";
import {
  NotetypeNotesNotifier,
  type NotetypeNotesQuery,
  notetypeNotesQueryProvider,
} from "./NotetypeNotesNotifier";

const idOf = (kind: number) => stockNotetypeForKind(kind).id;

async function openNotes(notes: readonly { mid: NotetypeId; fields: string[] }[]) {
  const database = await openTestCollection();
  await addTestCards(database, notes);
  // Two notes share each time of change. Notes 1 and 2 have the oldest.
  await database.runInDatabaseTransaction((transaction) =>
    transaction.runStatement("UPDATE notes SET mod = (id + 1) / 2"),
  );
  const app = createContainer([provideDatabase(database)]);
  app.sub(NotetypeNotesNotifier.list, () => {});
  app.sub(NotetypeNotesNotifier.total, () => {});
  const waitForList = () =>
    vi.waitUntil(() => {
      const { data, isLoading } = app.get(NotetypeNotesNotifier.list);
      const { data: total, isLoading: isCounting } = app.get(NotetypeNotesNotifier.total);
      return !isLoading && !isCounting && data && { ...data, total };
    });
  return { app, waitForList };
}

it("lists the last changed notes first, in pages of fifty and without duplicates", async () => {
  const notes = Array.from({ length: 120 }, () => ({ mid: idOf(StockKind.basic), fields: ["a", "b"] }));
  const { app, waitForList } = await openNotes(notes);
  expect(await waitForList()).toMatchObject({ total: 120, hasMore: true, items: { length: 50 } });
  await app.set(NotetypeNotesNotifier.loadNextPage);
  await app.set(NotetypeNotesNotifier.loadNextPage);
  const { items, hasMore } = await waitForList();
  expect(hasMore).toBe(false);
  expect(items.map((note) => note.id)).toEqual(Array.from({ length: 120 }, (_, index) => 120 - index));
  expect(items[0]).toMatchObject({ cardCount: 1, flds: ["a", "b"] });
});

it.each<{ query: Partial<NotetypeNotesQuery>; finds: number[] }>([
  { query: {}, finds: [4, 3, 2, 1] },
  { query: { kind: "basic" }, finds: [2, 1] },
  { query: { kind: "occlusion" }, finds: [3] },
  { query: { notetypeIds: [99 as NotetypeId] }, finds: [4] },
  { query: { searchText: "école" }, finds: [2] },
  { query: { searchText: "50%" }, finds: [4, 1] },
  // No note type has this kind. The list must be empty, or "select all" could delete other notes.
  { query: { kind: "custom" }, finds: [] },
])("finds $finds for $query", async ({ query, finds }) => {
  const { app, waitForList } = await openNotes([
    { mid: idOf(StockKind.basic), fields: ["50 pages"] },
    { mid: idOf(StockKind.reversed), fields: ["École"] },
    { mid: idOf(StockKind.cloze), fields: ["{{c1::sun}}"] },
    { mid: 99 as NotetypeId, fields: ["150"] },
  ]);
  app.set(notetypeNotesQueryProvider, { searchText: "", notetypeIds: [], ...query });
  await vi.waitUntil(async () => (await waitForList()).total === finds.length);
  expect((await waitForList()).items.map((note) => note.id)).toEqual(finds);
});
