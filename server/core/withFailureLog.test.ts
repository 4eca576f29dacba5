import { afterEach, expect, it, vi } from "vitest";
import { withFailureLog } from "./withFailureLog";

afterEach(() => vi.restoreAllMocks());

it("logs a repeated failure once, until the job succeeds again", async () => {
  const log = vi.spyOn(console, "error").mockReturnValue();
  const failures = ["away", "away", "", "away"];
  const work = withFailureLog("The job failed", async () => {
    const failure = failures.shift();
    if (failure) throw new Error(failure);
  });
  const logCounts = [];
  while (failures.length > 0) {
    await work();
    logCounts.push(log.mock.calls.length);
  }
  expect(logCounts).toEqual([1, 1, 1, 2]);
});
