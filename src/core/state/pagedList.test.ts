import { expect, it, vi } from "vitest";
import { atom } from "./atom";
import { createContainer } from "./createContainer";
import { pagedList } from "./pagedList";

it("skips searches that became outdated while another one was running", async () => {
  const query = atom("a");
  const searches: { text: string; finish: (items: string[]) => void }[] = [];
  const { list } = pagedList({
    query,
    pageSize: 30,
    idOf: String,
    load: (_get, text) => new Promise<string[]>((finish) => searches.push({ text, finish })),
    count: async () => 0,
  });
  const app = createContainer();
  app.sub(list, () => {});
  await vi.waitUntil(() => searches.length === 1);
  for (const text of ["ab", "abc", "abcd"]) app.set(query, text);
  searches[0]?.finish(["an old answer"]);
  await vi.waitUntil(() => searches.length === 2);
  searches[1]?.finish(["found"]);
  await vi.waitUntil(() => !app.get(list).isLoading);
  expect(searches.map((search) => search.text)).toEqual(["a", "abcd"]);
  expect(app.get(list).data?.items).toEqual(["found"]);
});

it("does not repeat rows that newer ones have pushed to the next page", async () => {
  const pages = [["c", "b"], ["c", "b"], ["a"]];
  const { list, loadNextPage } = pagedList({
    query: atom(""),
    pageSize: 2,
    idOf: String,
    load: async () => pages.shift() ?? [],
    count: async () => 0,
  });
  const app = createContainer();
  app.sub(list, () => {});
  await vi.waitUntil(() => app.get(list).data);
  await app.set(loadNextPage);
  await app.set(loadNextPage);
  expect(app.get(list).data).toMatchObject({ items: ["c", "b", "a"], hasMore: false });
});

it("reports that the next page failed to load, and can retry it", async () => {
  let isOnline = false;
  const { list, loadNextPage } = pagedList({
    query: atom("all"),
    pageSize: 2,
    idOf: String,
    async load(_get, _query, { after = 0 }) {
      if (after && !isOnline) throw new Error("No connection");
      return [after + 1, after + 2];
    },
    count: async () => 0,
  });
  const app = createContainer();
  app.sub(list, () => {});
  await vi.waitUntil(() => app.get(list).data);
  await app.set(loadNextPage);
  expect(app.get(list).data).toMatchObject({ items: [1, 2], hasFailed: true });
  isOnline = true;
  await app.set(loadNextPage);
  expect(app.get(list).data).toMatchObject({ items: [1, 2, 3, 4], hasFailed: undefined });
});
