import * as v from "valibot";
import { expect, test } from "vitest";
import { sttModelCatalog } from "../../core/net/contract/dictation";
import type { SttRecognizer } from "../../platform/dictation/SttRecognizer";
import { InstallFailure } from "./InstallFailure";
import { RecognizerHolder } from "./RecognizerHolder";
import { emptyIndex, type SttInstalledIndex } from "./SttInstalledIndex";
import { type SttManagerParts, SttModelManager } from "./SttModelManager";
import type { SttModelStore } from "./SttModelStore";

const catalog = v.parse(sttModelCatalog, {
  default_code: "small",
  items: ["large", "small"].map((model_code) => ({ model_code, file_url: `/uploads/${model_code}` })),
});
const [large, small] = catalog.items as [(typeof catalog.items)[0], (typeof catalog.items)[0]];

/** A device whose downloads end when the test says so. Calling `start` again simulates an app restart. */
function createDevice() {
  let index: SttInstalledIndex = emptyIndex;
  let savedCatalog: typeof catalog | undefined;
  const downloads = new Map<string, { resolve(): void; reject(reason: unknown): void }>();
  const store: SttModelStore = {
    loadInstalledIndex: async () => index,
    setActiveCode: async (active_code) => {
      index = { ...index, active_code };
    },
    loadCatalog: async () => savedCatalog,
    saveCatalog: async (catalog) => {
      savedCatalog = catalog;
    },
    async installModel({ model_code: code }, { signal }) {
      await new Promise<void>((resolve, reject) => {
        downloads.set(code, { resolve, reject });
        signal.addEventListener("abort", () => setTimeout(() => reject(signal.reason)));
      });
      index = {
        ...index,
        models: { ...index.models, [code]: { code, version: "", md5: "", dir_name: code } },
      };
    },
    deleteModel: async (code) => {
      const { [code]: _, ...models } = index.models;
      index = { active_code: null, models };
    },
    installedDirFor: async (code) => ({ name: code }) as FileSystemDirectoryHandle,
  };
  const opened: string[] = [];
  const open = (name: string): SttRecognizer => {
    opened.push(name);
    return { start: async () => true, stop: async () => {}, release() {} };
  };
  const start = (parts: Partial<SttManagerParts> = {}) => {
    const manager = new SttModelManager({
      store,
      fetchCatalog: async () => catalog,
      hasPhoneModels: false,
      language: () => "en",
      ...parts,
    });
    const holder = new RecognizerHolder({
      models: manager,
      openPhoneRecognizer: open,
      openModelRecognizer: async ({ name }) => open(name),
    });
    const state = () => ({ ...manager.getState(), ...holder.getState() });
    return { manager, holder, state };
  };
  return { start, opened, downloads };
}

const settle = () => new Promise<void>((resolve) => setTimeout(resolve, 5));

test("downloads and uses the chosen model, also after a restart without a network", async () => {
  const { start, opened, downloads } = createDevice();
  const { manager, holder, state } = start();
  expect(await holder.assembleEngine()).toBeUndefined();
  expect(state()).toMatchObject({ phase: "needDownload", installedCodes: new Set() });
  expect(manager.currentModel()).toEqual(small);

  const choosing = manager.downloadModel(large, { isChosen: true });
  // The sheet is closed and opened again. It must wait for the same download.
  holder.onSheetClosed(Promise.resolve());
  const waiting = holder.assembleEngine();
  await settle();
  expect(state()).toMatchObject({ phase: "needDownload", downloadingCode: "large" });
  downloads.get("large")!.resolve();
  await choosing;
  expect(await waiting).toBeDefined();

  const offline = start({ fetchCatalog: () => Promise.reject(new Error("No network")) });
  expect(await offline.holder.assembleEngine()).toBeDefined();
  expect(opened).toEqual(["large", "large"]);
  expect(offline.state()).toMatchObject({ phase: "ready", models: catalog.items, failure: undefined });
});

test("keeps the current recognizer during a dictation while another model is downloaded", async () => {
  const { start, opened, downloads } = createDevice();
  const { manager, holder, state } = start({ hasPhoneModels: true });
  await holder.assembleEngine();
  const choosing = manager.downloadModel(large, { isChosen: true });
  await holder.assembleEngine();
  downloads.get("large")!.resolve();
  await choosing;
  expect(state().phase).toBe("ready");
  expect(holder.heldModel()?.languages).toEqual(["en"]);
  await holder.assembleEngine();
  expect(holder.heldModel()).toEqual(large);
  expect(opened).toEqual(["en-US", "large"]);
});

test("keeps the recognizer of a dictation that begins while the one before still gets its last words", async () => {
  const { holder, state } = createDevice().start({ hasPhoneModels: true });
  await holder.assembleEngine();
  holder.onSheetClosed(settle());
  expect(await holder.assembleEngine()).toBeDefined();
  await settle();
  expect(state().phase).toBe("ready");
});

test("ignores a replaced download that ends late", async () => {
  const { start, downloads } = createDevice();
  const { manager } = start();
  await manager.loadCatalog();
  const first = manager.downloadModel(large, { isChosen: false });
  const second = manager.downloadModel(small, { isChosen: false });
  await first;
  expect(manager.getState()).toMatchObject({ downloadingCode: "small" });
  downloads.get("small")!.reject(new InstallFailure("corrupted", "Another digest"));
  await second;
  expect(manager.getState()).toMatchObject({
    downloadingCode: undefined,
    failure: "modelCorrupted",
    installedCodes: new Set(),
  });
});

test("uses the phone's own recognizer without any model, and reports it if there is none", async () => {
  const { start, opened } = createDevice();
  const noServer = () => Promise.reject(new Error("No network"));
  const phone = start({ fetchCatalog: noServer, hasPhoneModels: true });
  expect(await phone.holder.assembleEngine()).toBeDefined();
  expect(opened).toEqual(["en-US"]);
  const bare = createDevice().start({ fetchCatalog: noServer });
  expect(await bare.holder.assembleEngine()).toBeUndefined();
  expect(bare.state()).toMatchObject({ phase: "error", failure: "manifestLoad" });
});
