import { expect, it } from "vitest";
import { SpeechQueue } from "./SpeechQueue";

it("serves a word before the pages of others, and a page before the many words of one caller", async () => {
  const queue = new SpeechQueue(1);
  const servedCallers: string[] = [];
  const speak = (caller: string, length: number) =>
    queue.run(caller, length, async () => {
      servedCallers.push(caller);
      if (caller === "word") throw new Error("It cannot be read");
    });
  const pages = ["a", "b", "c"].flatMap((caller) => [speak(caller, 300), speak(caller, 300)]);
  const words = Array.from({ length: 40 }, () => speak("many", 10));
  await Promise.allSettled([...pages, ...words, speak("word", 10)]);
  expect(servedCallers.indexOf("word")).toBeLessThanOrEqual(2);
  const lastWord = servedCallers.lastIndexOf("many");
  for (const caller of ["a", "b", "c"]) expect(servedCallers.indexOf(caller)).toBeLessThan(lastWord);
  await speak("a", 10);
  expect(servedCallers).toHaveLength(48);
});
