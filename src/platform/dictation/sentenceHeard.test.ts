import { expect, test } from "vitest";
import { sentenceHeard } from "./sentenceHeard";

test.each([
  ["told once more with each word", ["how", "how are", "How are you"], "How are you"],
  ["told in parts", ["how are", " you today"], "how are you today"],
  ["told in Chinese", ["今天", "今天天气", "今天天气很好"], "今天天气很好"],
  ["of nothing", [" "], ""],
])("a sentence %s is written once", (_, results, sentence) => {
  expect(sentenceHeard(results)).toBe(sentence);
});
