import { expect, it } from "vitest";
import { forbiddenMessages } from "./connectAccount";

it("shows the same message once in three seconds, and another one at once", () => {
  let now = 0;
  const shown: unknown[] = [];
  const show = forbiddenMessages(
    () => now,
    (message) => shown.push(message),
  );
  for (const [at, message] of [
    [0, "closed"],
    [2999, "closed"],
    [2999, "full"],
    [6000, "full"],
  ] as const) {
    now = at;
    show(message);
  }
  expect(shown).toEqual(["closed", "full", "full"]);
});
