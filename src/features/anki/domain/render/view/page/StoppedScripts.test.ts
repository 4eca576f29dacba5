import { afterEach, expect, it, vi } from "vitest";
import { memoryPreferenceStore } from "../../../../../../platform/PreferenceStore";
import { StoppedScripts } from "./StoppedScripts";

afterEach(() => vi.useRealTimers());

it("stops scripts that were starting when the app went away, and no others", () => {
  const preferences = memoryPreferenceStore();
  const before = new StoppedScripts(preferences);
  const answered = before.starting("good");
  before.starting("endless");
  answered();
  answered();

  const after = new StoppedScripts(preferences);
  expect([after.mayRun("good"), after.mayRun("endless")]).toEqual([true, false]);
  expect(new StoppedScripts(preferences).mayRun("endless")).toBe(false);
});

it("blames the first that never answered, while all frames make room", () => {
  vi.useFakeTimers();
  const stopped = new StoppedScripts(memoryPreferenceStore());
  stopped.starting("running")();
  stopped.starting("endless");
  stopped.starting("behind it");
  stopped.silent("running");
  stopped.silent("behind it");
  expect(["running", "endless", "behind it"].map((each) => stopped.mayRun(each))).toEqual([
    true,
    false,
    true,
  ]);
  expect(stopped.areFramesAway()).toBe(true);
  vi.runAllTimers();
  expect(stopped.areFramesAway()).toBe(false);
});
