import { expect, it } from "vitest";
import { FairQueue } from "./FairQueue";
import { FairQueuePerNetwork } from "./FairQueuePerNetwork";

it("serves callers round-robin, also after a failure", async () => {
  const queue = new FairQueue(1);
  const done: string[] = [];
  const say = (caller: string, text: string) =>
    queue.run({ caller, network: caller }, async () => {
      done.push(text);
      if (text === "a2") throw new Error("It cannot be read");
    });
  const all = ["a1", "a2", "a3", "a4"].map((text) => say("a", text));
  await Promise.allSettled([...all, say("b", "b1"), say("c", "c1"), say("b", "b2")]);
  expect(done).toEqual(["a1", "a2", "b1", "c1", "a3", "b2", "a4"]);
  await say("a", "a5");
  expect(done.at(-1)).toBe("a5");
});

it("serves networks round-robin, and the accounts within each of them", async () => {
  const queue = new FairQueue(1);
  const done: string[] = [];
  const say = (network: string, caller: string) =>
    queue.run({ network, caller }, async () => void done.push(caller));
  const all = ["s0", "s1", "s2", "s2", "s3"].map((caller) => say("stranger's", caller));
  expect(queue.countAhead({ network: "school", caller: "anna" })).toBe(1);
  expect(queue.countAhead({ network: "stranger's", caller: "s2" })).toBe(4);
  await Promise.all([...all, say("school", "anna"), say("school", "ben")]);
  expect(done).toEqual(["s0", "s1", "anna", "s2", "ben", "s3", "s2"]);
});

it("does not let one network wait for the work of another", async () => {
  const queue = new FairQueuePerNetwork(1);
  let end = () => {};
  const slow = () =>
    new Promise<void>((resolve) => {
      end = resolve;
    });
  const stranger = queue.run({ network: "stranger's", caller: "s0" }, slow);
  const anna = queue.run({ network: "school", caller: "anna" }, async () => "done");
  expect(await anna).toBe("done");
  end();
  await stranger;
});
