import { describe, expect, it } from "vitest";
import { memoryState, writeMemoryState } from "./memoryState";
import { Rating } from "./Rating";
import { Scheduler } from "./Scheduler";

const stored = { type: 2, ivl: 12, factor: 2500, data: '{"s":7.5,"d":4.2,"step":null}' };

it("reads the stored memory state", () => {
  expect(memoryState(stored)).toEqual({ memory: { stability: 7.5, difficulty: 4.2 }, step: 0 });
});

describe("a card without a memory state", () => {
  it.each(["", "{}", "[]", "not json", '{"s":0,"d":5}', '{"s":"7","d":5}'])(
    "gets one from its interval and ease if it is in review: %s",
    (data) => {
      const { memory } = memoryState({ ...stored, data });
      expect(memory?.stability).toBe(12);
      expect(memory?.difficulty).toBeGreaterThan(1);
      expect(memory?.difficulty).toBeLessThan(10);
    },
  );

  it("has a higher difficulty with a lower ease, and the default one without ease", () => {
    const difficulty = (factor: number) => memoryState({ ...stored, data: "", factor }).memory!.difficulty;
    expect(difficulty(1300)).toBeGreaterThan(difficulty(2500));
    expect(difficulty(2500)).toBeGreaterThan(difficulty(3500));
    expect(difficulty(0)).toBe(difficulty(2500));
  });

  it("keeps its ease: the next interval after a good answer grows by it", () => {
    const { memory } = memoryState({ ...stored, data: "", ivl: 10, factor: 2500 });
    const day = 86_400_000;
    const next = new Scheduler().nextMemory({ memory, lastReview: 0 }, Rating.good, 10 * day);
    expect(next.stability / 10).toBeCloseTo(2.5, 1);
  });

  it("gets none while it is new or learning, or without an interval", () => {
    expect(memoryState({ ...stored, data: "", type: 1 }).memory).toBeUndefined();
    expect(memoryState({ ...stored, data: "", ivl: 0 }).memory).toBeUndefined();
  });
});

it("keeps other data beside the memory state", () => {
  const data = writeMemoryState('{"pos":3,"s":1}', { memory: { stability: 2, difficulty: 5 }, step: 1 });
  expect(JSON.parse(data)).toEqual({ pos: 3, s: 2, d: 5, step: 1 });
  expect(() => writeMemoryState("", { memory: { stability: Number.NaN, difficulty: 5 } })).toThrow("NaN");
});
