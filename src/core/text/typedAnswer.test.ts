import { expect, it } from "vitest";
import { isTypedAnswerRight } from "./typedAnswer";

it.each([
  ["<b>Paris</b>", "paris", true],
  ["Paris<br>", " Paris ", true],
  ["<div>New</div><div>York</div>", "New York", true],
  ["AT&amp;T", "AT&T", true],
  ["ice&nbsp;cream", "ice cream", true],
  ["x &lt; y", "x < y", true],
  ["Paris [sound:paris.mp3]", "Paris", true],
  ["Paris [anki:tts lang=fr_FR]Paris[/anki:tts]", "Paris", true],
  ["cafe\u0301", "caf\u00e9", true],
  ["&eacute;t&eacute;", "été", true],
  ["巴黎", "巴黎", true],
  ["don’t", "don't", true],
  ["1914–1918", "1914-1918", true],
  ["How are you?", "how are you", true],
  ["《红楼梦》。", "红楼梦", true],
  ["苹果、香蕉", "苹果，香蕉", true],
  ["H₂O", "h2o", true],
  ["x = 5", "x=5", true],
  ["1,000", "1000", true],
  ["3.5", "35", false],
  ["n!", "n", false],
  ["New York", "NewYork", false],
  ["well-known", "wellknown", false],
  ["big; huge", "huge", undefined],
  ["北京（Beijing）", "北京", undefined],
  ["the Seine", "Seine", undefined],
  ["Paris", "Pari", false],
  ["", "", false],
])("judges the field %s against the typed %s", (expectedHtml, typed, isRight) => {
  expect(isTypedAnswerRight({ expectedHtml, typed })).toBe(isRight);
});
