import { languageOfText } from "../../core/text/languageOfText";
import type { Text } from "../../core/text/Text";
import { primaryLanguageSubtag } from "./languageNames";

/** The languages that are offered for texts on cards. */
export const speechLanguages: Readonly<Record<string, Text>> = {
  en_US: { zh: "英语 (US)", en: "English (US)" },
  zh_CN: { zh: "中文 (CN)", en: "Chinese (CN)" },
  ja_JP: { zh: "日语 (JP)", en: "Japanese (JP)" },
  ko_KR: { zh: "韩语 (KR)", en: "Korean (KR)" },
  fr_FR: { zh: "法语 (FR)", en: "French (FR)" },
  de_DE: { zh: "德语 (DE)", en: "German (DE)" },
  es_ES: { zh: "西班牙语", en: "Spanish" },
};

/** Whether a language shares its letters with others, so that a text does not reveal its language. */
export const isWrittenInLatin = (language: string) =>
  !["zh", "ja", "ko"].includes(primaryLanguageSubtag(language));

/** Guesses the language of a text by its letters. Latin letters mean the language that was used last. */
export function likelyLanguage(text: string, lastLatinLanguage = "en_US"): string {
  const textLanguage = languageOfText(text);
  const tags = textLanguage === "en" ? [] : Object.keys(speechLanguages);
  return tags.find((tag) => primaryLanguageSubtag(tag) === textLanguage) ?? lastLatinLanguage;
}
