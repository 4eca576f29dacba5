import { expect, it } from "vitest";
import type { CardAudioSegment } from "./CardAudioTrack";
import { linesAround } from "./linesAround";

const say = (text: string, isBackSide: boolean): CardAudioSegment => ({
  kind: "speech",
  text,
  isBackSide,
  estimatedMs: 1000,
});
const segments: CardAudioSegment[] = [
  say("Why?", false),
  say("Think.", false),
  { kind: "pause", isBackSide: false, estimatedMs: 1500 },
  { kind: "sound", fileName: "gong.mp3", isBackSide: true, estimatedMs: 3000 },
  say("Because.", true),
];

it.each([
  ["the question begins", 0, { current: "Why?", next: "Think." }],
  ["the learner thinks: no answer yet", 2, { previous: "Why?", current: "Think." }],
  ["the answer comes", 3, { previous: "Why?", current: "Think.", next: "Because." }],
  ["the answer is read", 4, { previous: "Think.", current: "Because." }],
])("when %s", (_, index, lines) => {
  expect(linesAround(segments, index)).toEqual(lines);
});

it("has no lines for a card of sounds", () => {
  expect(linesAround([segments[3]!], 0).current).toBeUndefined();
});
