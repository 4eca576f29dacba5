import { expect, it } from "vitest";
import type { ChoiceOptionSegment } from "../../contentTokens";
import { nothingPicked, withPicked } from "./CardSideContext";

it.each([
  ["one is right", "B", ["A"], "A!"],
  ["none is known to be right", "", ["C"], "C!"],
  ["several are right, and one was unpicked", "AC", ["B", "B", "C", "A"], "CA!"],
])("settles a choice once as many options are picked as are right: %s", (_what, right, taps, picked) => {
  const options = [..."ABC"].map(
    (label) => ({ label, isCorrect: right.includes(label) }) as ChoiceOptionSegment,
  );
  const before = taps
    .slice(0, -1)
    .reduce((now, tap) => withPicked(now, options["ABC".indexOf(tap)]!, options), nothingPicked);
  expect(before.isSettled).toBe(false);
  const { labels, isSettled } = withPicked(before, options["ABC".indexOf(taps.at(-1)!)]!, options);
  expect(labels.join("") + (isSettled ? "!" : "")).toBe(picked);
});
