import { expect, it } from "vitest";
import { Turns } from "./Turns";

it("gives everybody a turn before somebody has a second one", async () => {
  const turns = new Turns(1);
  const done: string[] = [];
  const say = (caller: string, text: string) =>
    turns.take(caller, async () => {
      done.push(text);
      if (text === "a2") throw new Error("It cannot be read");
    });
  const all = ["a1", "a2", "a3", "a4"].map((text) => say("a", text));
  await Promise.allSettled([...all, say("b", "b1"), say("c", "c1"), say("b", "b2")]);
  expect(done).toEqual(["a1", "a2", "b1", "c1", "a3", "b2", "a4"]);
  await say("a", "a5");
  expect(done.at(-1)).toBe("a5");
});
