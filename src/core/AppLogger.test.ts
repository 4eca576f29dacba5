import { expect, it } from "vitest";
import { logText } from "./AppLogger";

const at = new Date(2026, 2, 9, 8, 5, 7, 42).getTime();

it("formats an entry in one line, with the local time", () => {
  expect(logText({ level: "warning", message: "slow disk", at })).toBe(
    "[WARN][2026-03-09 08:05:07.042] slow disk",
  );
});

it("adds the error and its stack trace", () => {
  const lines = logText({ level: "error", message: "failed", at, error: new TypeError("no card") }).split(
    "\n",
  );
  expect(lines.slice(1, 3)).toEqual(["Error: TypeError: no card", "StackTrace:"]);
  expect(lines.at(-1)).toContain("at ");
  expect(logText({ level: "error", message: "failed", at, error: "refused" })).toMatch(
    /failed\nError: refused$/,
  );
});
