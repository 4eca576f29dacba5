import { expect, it } from "vitest";
import { fixedClock } from "../../platform/Clock";
import { memoryPreferenceStore } from "../../platform/PreferenceStore";
import { AppClock } from "./AppClock";

it("follows the server's clock, whatever the learner does to the phone's", () => {
  const store = memoryPreferenceStore();
  const device = fixedClock(990_000);
  let steady = 0;
  const start = () => new AppClock({ store, device, steadyNow: () => steady });

  const clock = start();
  expect(clock.now()).toBe(990_000);
  clock.recordServerTime(1_000_000);
  device.set(5_000_000);
  steady = 4000;
  expect(clock.now()).toBe(1_004_000);

  // After a restart, or after the phone has slept, only its own clock tells how long ago that was.
  device.set(995_000);
  expect(start().now()).toBe(1_005_000);
  clock.onReturn();
  expect(clock.now()).toBe(1_005_000);
  device.set(980_000);
  expect(clock.now()).toBe(1_000_000);
});
