import { expect, it } from "vitest";
import type { ApiClient } from "../../core/net/ApiClient";
import { apiClientProvider } from "../../core/net/apiClientProvider";
import * as contract from "../../core/net/contract/market";
import { createContainer } from "../../core/state/createContainer";
import { settled } from "../../core/state/reload";
import { preferenceStoreProvider } from "../../core/state/services";
import { memoryPreferenceStore } from "../../platform/PreferenceStore";
import { categoryFilter, decksOfCategory, marketCategories, refreshMarket } from "./marketLists";

it("shows all decks if the selected category no longer exists", async () => {
  const categories = [{ id: "7", name: "Exams", emoji: "📝" }];
  const requestedCategories: (string | undefined)[] = [];
  const call = async (endpoint: unknown, { category_id }: contract.PublicDecksRequest) => {
    if (endpoint === contract.marketCategories) return [...categories];
    requestedCategories.push(category_id);
    return [];
  };
  const container = createContainer([
    preferenceStoreProvider.provide(memoryPreferenceStore()),
    apiClientProvider.provide({ call } as unknown as ApiClient),
  ]);
  const sources = [marketCategories, decksOfCategory.list];
  for (const source of sources) container.sub(source, () => {});
  container.set(categoryFilter, { categoryId: "7", sort: "hot" });
  await settled(container, sources);
  expect(requestedCategories.at(-1)).toBe("7");
  categories.pop();
  container.set(refreshMarket);
  await settled(container, sources);
  expect(requestedCategories.at(-1)).toBeUndefined();
});
