import { afterEach, expect, it, vi } from "vitest";
import type { ApiClient } from "../../../core/net/ApiClient";
import { apiClientProvider } from "../../../core/net/apiClientProvider";
import { createContainer } from "../../../core/state/createContainer";
import { preferenceStoreProvider } from "../../../core/state/services";
import { AppToast } from "../../../core/ui/AppToast";
import type { Navigator } from "../../../core/ui/navigator/Navigator";
import { navigatorProvider } from "../../../core/ui/navigator/navigatorProvider";
import { memoryPreferenceStore } from "../../../platform/PreferenceStore";
import type { UpdateChoice } from "./AppUpdateDialog";
import { checkManually, checkOnce, isUpdateAwaited } from "./checkForUpdate";

afterEach(() => vi.unstubAllGlobals());

/** An app whose server has a newer build. `choices` are the learner's choices in the dialogs, in order. */
function installApp(
  update: { latest_build: number; force_update?: boolean },
  ...choices: (UpdateChoice | undefined)[]
) {
  // Without a service worker, the app cannot update itself.
  vi.stubGlobal("navigator", {});
  const preferences = memoryPreferenceStore();
  let dialogCount = 0;
  const start = () =>
    createContainer([
      preferenceStoreProvider.provide(preferences),
      apiClientProvider.provide({
        call: async () => ({ has_update: true, ...update }),
      } as unknown as ApiClient),
      navigatorProvider.provide({
        getLayers: () => [],
        showDialog: async () => choices[dialogCount++],
      } as unknown as Navigator),
    ]);
  return { start, update, dialogCount: () => dialogCount };
}

it("asks again at the next start, unless the learner skips the version", async () => {
  const app = installApp({ latest_build: 120 }, undefined, "skip");
  const first = app.start();
  await first.set(checkOnce);
  await first.set(checkOnce);
  expect(app.dialogCount()).toBe(1);
  await app.start().set(checkOnce);
  await app.start().set(checkOnce);
  expect(app.dialogCount()).toBe(2);
  app.update.latest_build = 121;
  await app.start().set(checkOnce);
  expect(app.dialogCount()).toBe(3);
});

it("insists on a forced update, but lets the learner study if it cannot be installed", async () => {
  const app = installApp({ latest_build: 120, force_update: true }, undefined, undefined, "update", "update");
  const container = app.start();
  // `undefined` is the back button, after which a forced update asks again.
  await container.set(checkOnce);
  expect(app.dialogCount()).toBe(3);
  await container.set(checkOnce);
  expect(app.dialogCount()).toBe(4);
});

it("shows the result of an automatic check to a learner who asks meanwhile", async () => {
  let answer = (_: { has_update: boolean }) => {};
  const call = vi.fn(() => new Promise((resolve) => (answer = resolve)));
  const container = createContainer([
    preferenceStoreProvider.provide(memoryPreferenceStore()),
    apiClientProvider.provide({ call } as unknown as ApiClient),
  ]);
  const toastText = () => AppToast.current()?.text;
  const stop = AppToast.subscribe(() => {});
  const check = container.set(checkOnce);
  await container.set(checkManually);
  expect(toastText()).toMatchObject({ en: "Checking for updates..." });
  answer({ has_update: false });
  await check;
  expect(toastText()).toMatchObject({ en: expect.stringContaining("You have the latest version") });
  expect([call.mock.calls.length, container.get(isUpdateAwaited)]).toEqual([1, false]);
  stop();
});
