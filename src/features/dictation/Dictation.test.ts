import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { SttEvent, SttRecognizer } from "../../platform/dictation/SttRecognizer";
import { Dictation } from "./Dictation";

/** A recognizer that the test controls. Like a real one, it may send `lastWords` after it was stopped. */
function scriptedRecognizer({ lastWords = "" } = {}) {
  let report: (event: SttEvent) => void = () => {};
  const recognizer: SttRecognizer & { isOpen: boolean } = {
    isOpen: false,
    async start(onEvent) {
      report = onEvent;
      recognizer.isOpen = true;
      return true;
    },
    async stop() {
      recognizer.isOpen = false;
      if (lastWords) report({ kind: "finalText", text: lastWords });
    },
    release() {},
  };
  return {
    recognizer,
    partial: (text: string) => report({ kind: "partial", text }),
    final: (text: string) => report({ kind: "finalText", text }),
    fail: () => report({ kind: "error", errorKind: "network" }),
  };
}

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test("keeps the text after pauses, errors and a new recognizer, until the learner starts over", async () => {
  const dictation = new Dictation();
  const phone = scriptedRecognizer({ lastWords: "thanks" });
  await dictation.listen(phone.recognizer);
  phone.final("how are you");
  phone.partial("fine");
  vi.advanceTimersByTime(3000);
  await dictation.pause();
  expect(phone.recognizer.isOpen).toBe(false);
  expect(dictation.getState()).toMatchObject({
    listening: false,
    seconds: 3,
    committedText: "how are you thanks",
  });

  const model = scriptedRecognizer();
  await dictation.listen(model.recognizer);
  model.partial("和你");
  model.fail();
  expect(dictation.getState()).toMatchObject({ listening: false, errorKind: "network" });
  phone.final("somebody else");
  expect(dictation.text).toBe("how are you thanks和你");

  await dictation.startOver(model.recognizer);
  model.final("again");
  expect(await dictation.finish()).toBe("again");
});

test("releases a microphone that is allowed after the sheet was closed", async () => {
  const dictation = new Dictation();
  const { recognizer } = scriptedRecognizer();
  let allow = () => {};
  const permission = new Promise<void>((resolve) => {
    allow = resolve;
  });
  const listening = dictation.listen({
    ...recognizer,
    start: async (onEvent) => {
      await permission;
      return recognizer.start(onEvent);
    },
  });
  await dictation.finish();
  allow();
  await listening;
  expect(recognizer.isOpen).toBe(false);
  expect(dictation.getState().listening).toBe(false);
});

test("does not show a refused microphone as listening", async () => {
  const dictation = new Dictation();
  await dictation.listen({
    start: async (onEvent) => {
      onEvent({ kind: "error", errorKind: "blocked" });
      return false;
    },
    stop: async () => {},
    release() {},
  });
  expect(dictation.getState()).toMatchObject({ listening: false, isBusy: false, errorKind: "blocked" });
});
