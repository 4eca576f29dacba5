import { expect, it } from "vitest";
import { SpeechQueue } from "./SpeechQueue";

it("serves a word before the pages of others, and a page before the many words of one caller", async () => {
  const queue = new SpeechQueue(1);
  const said: string[] = [];
  const say = (caller: string, length: number) =>
    queue.run(caller, length, async () => {
      said.push(caller);
      if (caller === "word") throw new Error("It cannot be read");
    });
  const pages = ["a", "b", "c"].flatMap((caller) => [say(caller, 300), say(caller, 300)]);
  const words = Array.from({ length: 40 }, () => say("many", 10));
  await Promise.allSettled([...pages, ...words, say("word", 10)]);
  expect(said.indexOf("word")).toBeLessThanOrEqual(2);
  const lastWord = said.lastIndexOf("many");
  for (const caller of ["a", "b", "c"]) expect(said.indexOf(caller)).toBeLessThan(lastWord);
  await say("a", 10);
  expect(said).toHaveLength(48);
});
