import { expect, test } from "vitest";
import { joinSpeech } from "./joinSpeech";

test.each([
  ["how are you", "fine thanks", "how are you fine thanks"],
  ["今天学习", "明天复习", "今天学习明天复习"],
  ["这个词是", "apple", "这个词是apple"],
  ["apple", "是苹果", "apple是苹果"],
  ["well", ", maybe", "well, maybe"],
  ["Yes.", "Really", "Yes. Really"],
  ["안녕하세요", "반갑습니다", "안녕하세요 반갑습니다"],
  ["line one\n", "line two", "line one\nline two"],
  ["", "first", "first"],
  ["last", "", "last"],
])("joins “%s” and “%s” to “%s”", (before, after, both) => {
  expect(joinSpeech(before, after)).toBe(both);
});
