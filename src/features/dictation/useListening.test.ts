import { expect, test } from "vitest";
import { createContainer } from "../../core/state/createContainer";
import { preferenceStoreProvider } from "../../core/state/services";
import { runHooks } from "../../core/ui/runHooks";
import { memoryPreferenceStore } from "../../platform/PreferenceStore";
import { Dictation } from "./Dictation";
import type { RecognizerHolder } from "./RecognizerHolder";
import { recognizerHolderProvider } from "./recognizerHolderProvider";
import type { SttModelManager } from "./SttModelManager";
import { sttModelManagerProvider } from "./sttModelManagerProvider";
import { useListening } from "./useListening";

test.each([
  { hidden: false, isListening: true },
  { hidden: true, isListening: false },
])("opens the microphone after a download only if the app is visible", async ({ hidden, isListening }) => {
  const state = {};
  const unchanging = { subscribe: () => () => {}, getState: () => state };
  const recognizer = { start: async () => true, stop: async () => {}, release() {} };
  const model = { model_code: "small" };
  const holder = {
    ...unchanging,
    assembleEngine: async () => recognizer,
    heldModel: () => model,
    onSheetClosed() {},
  };
  const manager = { ...unchanging, currentModel: () => model };
  const container = createContainer([
    preferenceStoreProvider.provide(memoryPreferenceStore()),
    recognizerHolderProvider.provide(holder as unknown as RecognizerHolder),
    sttModelManagerProvider.provide(manager as unknown as SttModelManager),
  ]);
  const dictation = new Dictation();
  const close = runHooks(container, () => {
    useListening(dictation);
    return null;
  });
  // Other apps may cover this one before the voice model is ready.
  Object.assign(document, { hidden });
  await new Promise((resolve) => setTimeout(resolve));
  expect(dictation.getState().listening).toBe(isListening);
  close();
});
