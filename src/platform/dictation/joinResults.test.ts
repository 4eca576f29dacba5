import { expect, test } from "vitest";
import { joinResults } from "./joinResults";

test.each([
  ["that is repeated with each word", ["how", "how are", "How are you"], "How are you"],
  ["in parts", ["how are", " you today"], "how are you today"],
  ["in Chinese", ["今天", "今天天气", "今天天气很好"], "今天天气很好"],
  ["without words", [" "], ""],
])("joins the results of a sentence %s", (_, results, sentence) => {
  expect(joinResults(results)).toBe(sentence);
});
