import { expect, it } from "vitest";
import { joinSelectedRanges, splitTextTokens } from "./wordTokens";

it("splits a text into words, Chinese characters, signs and emojis", () => {
  expect(splitTextTokens("abc 中文!\n😀").map(({ start, text }) => [start, text])).toEqual([
    [0, "abc"],
    [3, " "],
    [4, "中"],
    [5, "文"],
    [6, "!"],
    [8, "😀"],
  ]);
});

it("does not split flags, combined emojis and letters with marks", () => {
  const whole = ["🇫🇷", "🇨🇳", "👩‍⚕️", "👍🏽", "ที่", "हि", "か゚"];
  expect(splitTextTokens(whole.join("")).map(({ text }) => text)).toEqual(whole);
});

it.each([
  ["hello 世界 42", ["hello", "42"], "hello 42"],
  ["hello 世界 42", ["世", "界"], "世界"],
  ["一\n二", ["一", "二"], "一\n二"],
  ["天，word，地", ["天", "地"], "天 地"],
  ["a, b", ["a", "b"], "a b"],
  ["天，地", ["天", "地"], "天地"],
  ["Straße über", ["Straße", "über"], "Straße über"],
  ["a", [], ""],
])("joins the selected parts of %j: %j", (text, words, joined) => {
  const ranges = splitTextTokens(text).filter((token) => words.includes(token.text));
  expect(joinSelectedRanges(text, ranges)).toBe(joined);
});
