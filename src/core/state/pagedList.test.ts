import { expect, it, vi } from "vitest";
import { atom } from "./atom";
import { createContainer } from "./createContainer";
import { pagedList } from "./pagedList";

it("makes no search that was overtaken while another one ran", async () => {
  const query = atom("a");
  const begun: { text: string; finish: (items: string[]) => void }[] = [];
  const { list } = pagedList({
    query,
    pageSize: 30,
    idOf: String,
    load: (_get, text) => new Promise<string[]>((finish) => begun.push({ text, finish })),
    count: async () => 0,
  });
  const app = createContainer();
  app.sub(list, () => {});
  await vi.waitUntil(() => begun.length === 1);
  for (const text of ["ab", "abc", "abcd"]) app.set(query, text);
  begun[0]?.finish(["an old answer"]);
  await vi.waitUntil(() => begun.length === 2);
  begun[1]?.finish(["found"]);
  await vi.waitUntil(() => !app.get(list).isLoading);
  expect(begun.map((search) => search.text)).toEqual(["a", "abcd"]);
  expect(app.get(list).data?.items).toEqual(["found"]);
});
