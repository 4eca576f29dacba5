import { expect, it } from "vitest";
import { languageOfText } from "./languageOfText";

it.each([
  ["la maison", "en"],
  ["图书馆", "zh"],
  ["apple 苹果", "zh"],
  ["図書館で本を借りました", "ja"],
  ["도서관", "ko"],
  ["Windows — операционная система", "ru"],
  ["The angle α is small", "en"],
  ["1948 …", undefined],
])("finds the language of %j: %s", (text, language) => {
  expect(languageOfText(text)).toBe(language);
});
