import { afterEach, expect, it, vi } from "vitest";
import { memoryPreferenceStore } from "../../../../platform/PreferenceStore";
import { BlockedScripts } from "./BlockedScripts";

afterEach(() => vi.useRealTimers());

it("blocks only scripts that were starting when the app was closed", () => {
  const preferences = memoryPreferenceStore();
  const before = new BlockedScripts(preferences);
  const good = before.addRun("good");
  before.addRun("endless");
  good.confirmReply();
  good.end();

  const after = new BlockedScripts(preferences);
  expect([after.mayRun("good"), after.mayRun("endless")]).toEqual([true, false]);
  expect(new BlockedScripts(preferences).mayRun("endless")).toBe(false);
});

it("blocks scripts that were running when the app was closed, but only after the second time", () => {
  const preferences = memoryPreferenceStore();
  const isStoppedAfterKill = () => {
    const blocked = new BlockedScripts(preferences);
    blocked.addRun("ended").end();
    blocked.addRun("later").confirmReply();
    return !blocked.mayRun("later");
  };
  expect([isStoppedAfterKill(), isStoppedAfterKill(), isStoppedAfterKill()]).toEqual([false, false, true]);
  expect(new BlockedScripts(preferences).mayRun("ended")).toBe(true);
});

it("blocks the first scripts that never replied, and removes all frames for a moment", () => {
  vi.useFakeTimers();
  const blocked = new BlockedScripts(memoryPreferenceStore());
  blocked.addRun("running").confirmReply();
  blocked.addRun("endless");
  blocked.addRun("behind it");
  blocked.blockUnresponsive();
  blocked.blockUnresponsive();
  expect(["running", "endless", "behind it"].map((each) => blocked.mayRun(each))).toEqual([
    true,
    false,
    true,
  ]);
  expect(blocked.areFramesAway()).toBe(true);
  vi.runAllTimers();
  expect(blocked.areFramesAway()).toBe(false);
});
