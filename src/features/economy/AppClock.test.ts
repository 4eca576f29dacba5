import { expect, it } from "vitest";
import { fixedClock } from "../../platform/Clock";
import { memoryPreferenceStore } from "../../platform/PreferenceStore";
import { AppClock } from "./AppClock";

it("follows the server's time, even if the learner changes the phone's clock", () => {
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

  // After a restart or a pause, only the phone's own clock tells how much time has passed.
  device.set(995_000);
  expect(start().now()).toBe(1_005_000);
  clock.onReturn();
  expect(clock.now()).toBe(1_005_000);
  device.set(980_000);
  expect(clock.now()).toBe(1_000_000);
});
