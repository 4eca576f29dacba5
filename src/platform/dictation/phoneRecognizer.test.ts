import { afterEach, expect, test, vi } from "vitest";
import { phoneRecognizer } from "./phoneRecognizer";
import type { SttEvent } from "./SttRecognizer";

afterEach(() => void vi.unstubAllGlobals());

/** Stubs the phone's recognizer. Each attempt to listen has the next of these endings. */
function stubPhone(endings: readonly { said?: string; error?: string }[], permission = "granted") {
  const remainingEndings = [...endings];
  class Recognition extends EventTarget {
    start() {
      const { said, error } = remainingEndings.shift()!;
      const dispatch = (name: string, more = {}) => this.dispatchEvent(Object.assign(new Event(name), more));
      queueMicrotask(() => {
        if (error !== "not-allowed") dispatch("start");
        if (said) dispatch("result", { results: [[{ transcript: said }]] });
        if (error) dispatch("error", { error });
        dispatch("end");
      });
    }
    stop() {}
    abort() {}
  }
  vi.stubGlobal("SpeechRecognition", Recognition);
  vi.stubGlobal("navigator", { permissions: { query: async () => ({ state: permission }) } });
}

test.each([
  ["with a blocked microphone", [{ error: "not-allowed" }], "denied", false, "blocked"],
  ["whose learner refuses the microphone", [{ error: "not-allowed" }], "prompt", false, "refused"],
  ["without a network", [{ said: "one", error: "network" }], "granted", true, "network"],
  ["to which nobody speaks", [{ said: "one" }, { error: "no-speech" }, {}], "granted", true, "silence"],
])("reports why a phone %s stops listening", async (_, endings, permission, isListening, errorKind) => {
  stubPhone(endings, permission);
  const events: SttEvent[] = [];
  expect(await phoneRecognizer("en-US").start((event) => events.push(event))).toBe(isListening);
  await vi.waitFor(() => expect(events.at(-1)).toEqual({ kind: "error", errorKind }));
  const finalTexts = events.filter(({ kind }) => kind === "finalText");
  expect(finalTexts).toEqual(isListening ? [{ kind: "finalText", text: "one" }] : []);
});
