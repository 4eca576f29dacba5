import { afterEach, expect, it, vi } from "vitest";
import { memoryPreferenceStore } from "../../../../platform/PreferenceStore";
import { StoppedScripts } from "./BlockedScripts";

afterEach(() => vi.useRealTimers());

it("blocks only scripts that were starting when the app was closed", () => {
  const preferences = memoryPreferenceStore();
  const before = new StoppedScripts(preferences);
  const good = before.starting("good");
  before.starting("endless");
  good.answers();
  good.ends();

  const after = new StoppedScripts(preferences);
  expect([after.mayRun("good"), after.mayRun("endless")]).toEqual([true, false]);
  expect(new StoppedScripts(preferences).mayRun("endless")).toBe(false);
});

it("blocks scripts that were running when the app was closed, but only after the second time", () => {
  const preferences = memoryPreferenceStore();
  const isStoppedAfterKill = () => {
    const stopped = new StoppedScripts(preferences);
    stopped.starting("ended").ends();
    stopped.starting("later").answers();
    return !stopped.mayRun("later");
  };
  expect([isStoppedAfterKill(), isStoppedAfterKill(), isStoppedAfterKill()]).toEqual([false, false, true]);
  expect(new StoppedScripts(preferences).mayRun("ended")).toBe(true);
});

it("blocks the first scripts that never replied, and removes all frames for a moment", () => {
  vi.useFakeTimers();
  const stopped = new StoppedScripts(memoryPreferenceStore());
  stopped.starting("running").answers();
  stopped.starting("endless");
  stopped.starting("behind it");
  stopped.silent();
  stopped.silent();
  expect(["running", "endless", "behind it"].map((each) => stopped.mayRun(each))).toEqual([
    true,
    false,
    true,
  ]);
  expect(stopped.areFramesAway()).toBe(true);
  vi.runAllTimers();
  expect(stopped.areFramesAway()).toBe(false);
});
