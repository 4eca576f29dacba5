import { expect, it } from "vitest";
import { FairQueue } from "./FairQueue";
import { FairQueuePerNetwork } from "./FairQueuePerNetwork";

it("serves callers round-robin, also after a failure", async () => {
  const queue = new FairQueue(1);
  const order: string[] = [];
  const run = (caller: string, text: string) =>
    queue.run({ caller, network: caller }, async () => {
      order.push(text);
      if (text === "a2") throw new Error("It cannot be read");
    });
  const all = ["a1", "a2", "a3", "a4"].map((text) => run("a", text));
  await Promise.allSettled([...all, run("b", "b1"), run("c", "c1"), run("b", "b2")]);
  expect(order).toEqual(["a1", "a2", "b1", "c1", "a3", "b2", "a4"]);
  await run("a", "a5");
  expect(order.at(-1)).toBe("a5");
});

it("serves networks round-robin, and the accounts within each of them", async () => {
  const queue = new FairQueue(1);
  const order: string[] = [];
  const run = (network: string, caller: string) =>
    queue.run({ network, caller }, async () => void order.push(caller));
  const all = ["s0", "s1", "s2", "s2", "s3"].map((caller) => run("stranger's", caller));
  expect(queue.countAhead({ network: "school", caller: "anna" })).toBe(1);
  expect(queue.countAhead({ network: "stranger's", caller: "s2" })).toBe(4);
  await Promise.all([...all, run("school", "anna"), run("school", "ben")]);
  expect(order).toEqual(["s0", "s1", "anna", "s2", "ben", "s3", "s2"]);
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
