import { afterEach, expect, it, vi } from "vitest";
import { withFailureLog } from "./withFailureLog";

afterEach(() => vi.restoreAllMocks());

it("logs a repeated failure once, until the job succeeds again", async () => {
  const log = vi.spyOn(console, "error").mockReturnValue();
  const rounds = ["away", "away", "", "away"];
  const work = withFailureLog("The job failed", async () => {
    const failure = rounds.shift();
    if (failure) throw new Error(failure);
  });
  const logged = [];
  while (rounds.length > 0) {
    await work();
    logged.push(log.mock.calls.length);
  }
  expect(logged).toEqual([1, 1, 1, 2]);
});
