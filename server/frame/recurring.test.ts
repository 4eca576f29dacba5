import { afterEach, expect, it, vi } from "vitest";
import { recurring } from "./recurring";

afterEach(() => vi.restoreAllMocks());

it("tells of a trouble once, until the work is done again", async () => {
  const log = vi.spyOn(console, "error").mockReturnValue();
  const rounds = ["away", "away", "", "away"];
  const work = recurring("Nothing is done", async () => {
    const trouble = rounds.shift();
    if (trouble) throw new Error(trouble);
  });
  const told = [];
  while (rounds.length > 0) {
    await work();
    told.push(log.mock.calls.length);
  }
  expect(told).toEqual([1, 1, 1, 2]);
});
