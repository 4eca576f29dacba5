import { expect, it } from "vitest";
import type { AudioContentToken, ContentToken, TtsContentToken } from "../../contentTokens";
import { AutoplayQueue, autoplayTokens, type PlayableToken } from "./AutoplayQueue";
import type { CardSound } from "./cardSound";

const sound = (fileName: string, isFromFrontSide = false): AudioContentToken => ({
  kind: "audio",
  source: `[sound:${fileName}]`,
  fileName,
  isFromFrontSide,
});

const speech = (text: string): TtsContentToken => ({
  kind: "tts",
  source: "",
  text,
  lang: "en_US",
  voices: [],
  speed: 1,
  extraAttributes: [],
  questionSide: false,
});

/** A queue whose sounds play until the test calls `next`. */
function manualQueue() {
  const started: string[] = [];
  let end: (error?: Error) => void = () => {};
  const play = (name: string, signal: AbortSignal) =>
    new Promise<void>((resolve, reject) => {
      started.push(name);
      end = (error) => (error ? reject(error) : resolve());
      signal.addEventListener("abort", () => resolve());
    });
  const queue = new AutoplayQueue({ play }, { speak: (passage, signal) => play(passage.text, signal) });
  const next = async (error?: Error) => {
    end(error);
    await new Promise((resolve) => setTimeout(resolve));
  };
  return { queue, started, next };
}

const side: ContentToken[] = [
  {
    kind: "qa",
    questionTokens: [{ kind: "text", text: "Hund" }, sound("hund.mp3", true)],
    answerTokens: [sound("dog.mp3"), sound("https://example.org/dog.mp3"), speech("dog"), speech("dog")],
  },
];

const names = (tokens: readonly PlayableToken[]) =>
  tokens.map((token) => (token.kind === "audio" ? token.fileName : token.text));

it("finds sounds in all sections of a card, and repeats the question's only if the deck wants it", () => {
  const options = { tokens: side, isAnswerSide: true };
  expect(names(autoplayTokens({ ...options, replayq: true }))).toEqual(["hund.mp3", "dog.mp3", "dog", "dog"]);
  expect(names(autoplayTokens({ ...options, replayq: false }))).toEqual(["dog.mp3", "dog", "dog"]);
  const choice: ContentToken = { kind: "choiceGroup", options: [], exp: [sound("why.mp3")] };
  expect(names(autoplayTokens({ ...options, tokens: [choice], replayq: false }))).toEqual(["why.mp3"]);
});

it("plays sounds one after the other, even equal ones, and continues after one that fails", async () => {
  const { queue, started, next } = manualQueue();
  const tokens = autoplayTokens({ tokens: side, isAnswerSide: true, replayq: false });
  void queue.play(tokens, () => {});
  expect(started).toEqual(["dog.mp3"]);
  await next(new Error("no such file"));
  expect(started).toEqual(["dog.mp3", "dog"]);
  expect(queue.activeToken()).toBe(tokens[1]);
  await next();
  expect(started).toEqual(["dog.mp3", "dog", "dog"]);
  expect(queue.activeToken()).toBe(tokens[2]);
  await next();
  expect(queue.activeToken()).toBeUndefined();
});

it("resumes a paused sound, unless another one has played since", async () => {
  const begun: unknown[] = [];
  const play: CardSound["play"] = async (name, signal, { from, onPlace } = {}) => {
    begun.push([name, from]);
    onPlace?.({ at: 3, length: 9 });
    await new Promise((resolve) => signal.addEventListener("abort", resolve));
  };
  const queue = new AutoplayQueue({ play }, { speak: async () => {} });
  const [long, other] = [sound("long.mp3"), sound("other.mp3")];
  void queue.play([long]);
  queue.pause();
  expect([queue.activeToken(), queue.placeOf(long)?.at]).toEqual([undefined, 3]);
  void queue.play([long]);
  void queue.play([other]);
  queue.stop();
  void queue.play([long]);
  expect(begun).toEqual([
    ["long.mp3", undefined],
    ["long.mp3", 3],
    ["other.mp3", undefined],
    ["long.mp3", undefined],
  ]);
});

it("stops when a phone call interrupts it", async () => {
  const { queue, started, next } = manualQueue();
  void queue.play([speech("dog"), speech("cat")]);
  await next(new DOMException("", "NotAllowedError"));
  expect(started).toEqual(["dog"]);
  expect(queue.activeToken()).toBeUndefined();
});

it("stops the current sounds when another one is tapped, and does not resume them", async () => {
  const { queue, started, next } = manualQueue();
  void queue.play([sound("long.mp3"), sound("next.mp3")]);
  const tapped = sound("tapped.mp3");
  void queue.play([tapped]);
  await next();
  expect(started).toEqual(["long.mp3", "tapped.mp3"]);
  expect(queue.activeToken()).toBeUndefined();
});
