/*
 * Checks that Chinese and Japanese letters decide the language, while Latin letters or an empty
 * text give the last one used, or "en_US".
 */
import { expect, it } from "vitest";
import { likelyLanguage } from "./speechLanguages";

it.each([
  ["", undefined, "en_US"],
  ["", "fr_FR", "fr_FR"],
  ["chat", "fr_FR", "fr_FR"],
  ["cat", undefined, "en_US"],
  ["猫", "fr_FR", "zh_CN"],
  ["chat 是猫的意思", "fr_FR", "zh_CN"],
  ["ねこ", undefined, "ja_JP"],
])("“%s” after %s is likely %s", (text, usedBefore, language) => {
  expect(likelyLanguage(text, usedBefore)).toBe(language);
});
