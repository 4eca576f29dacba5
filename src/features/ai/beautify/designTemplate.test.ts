import { expect, it } from "vitest";
import { stockNotetypeForKind } from "../../../core/db/setup/buildStockNotetypes";
import type { ApiClient } from "../../../core/net/ApiClient";
import { ApiException, networkErrorCodes } from "../../../core/net/ApiException";
import { apiClientProvider } from "../../../core/net/apiClientProvider";
import { createContainer } from "../../../core/state/createContainer";
import { preferenceStoreProvider } from "../../../core/state/services";
import { memoryPreferenceStore } from "../../../platform/PreferenceStore";
import { pendingTargetsProvider } from "../pendingRequests";
import { designTargetOf, designTemplate } from "./designTemplate";

it("charges a design once if its response is lost and the learner tries again from another card", async () => {
  const ids: string[] = [];
  const call = async (_endpoint: unknown, { request_id }: { request_id: string }) => {
    ids.push(request_id);
    throw new ApiException(networkErrorCodes.noConnection, "away");
  };
  const app = createContainer([
    apiClientProvider.provide({ call } as unknown as ApiClient),
    preferenceStoreProvider.provide(memoryPreferenceStore()),
  ]);
  const notetype = stockNotetypeForKind(0);
  const { signal } = new AbortController();
  for (const sample of [["one"], ["another"]])
    await expect(
      app.set(designTemplate, { notetype, template: notetype.tmpls[0]!, sample, signal }),
    ).rejects.toThrow("away");
  expect(ids).toEqual([ids[0], ids[0]]);
  // The page fetches it when it opens again.
  expect(app.get(pendingTargetsProvider)).toEqual([designTargetOf({ notetypeId: notetype.id, ord: 0 })]);
});
